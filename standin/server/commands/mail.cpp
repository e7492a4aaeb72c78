// Mail. The client's mailbox hears all answers, under the name of what it asked for.

#include "object/class.h"
#include "server/command.h"
#include "server/goods.h"

static Value mailOf(const Request& request, const Value& id)
{
    const Value mail = request.player().mails->get(id);
    if (mail.isAbsent())
        throw Refusal("没有这封邮件！");
    return mail;
}

static const Command mail(500, [](Request& request) {
    if (const Value read = request["修改状态"]; !read.isAbsent()) {
        const Value mail = mailOf(request, read["邮件id"]);
        if (const auto* gifts = mail["附件"].as<List>(); gifts && gifts->length() > 0)
            throw Refusal("请先领取附件！"); // The gifts could else never be claimed.
        mail.set("状态", 1);
    }
    const Value claim = request["邮件领取"];
    if (claim.isAbsent())
        return;
    const Value claimed = mailOf(request, claim["id"]);
    if (claimed["状态"] != 0)
        throw Refusal("附件已经领取过了！");
    for (const Value& goods : *claimed["附件"].to<Ref<List>>())
        Goods::give(request.player(), goods);
    claimed.set("状态", 1);
    request.reply = record({ { "邮件领取", request.reply } });
});
