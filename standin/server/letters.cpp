/*
 * Stores mail under fresh ids in the player's mailbox and among the news for the client; goods
 * that the bag refuses travel as attachments.
 */
#include "server/letters.h"

#include "object/class.h"
#include "object/serial.h"
#include "server/calendar.h"
#include "server/goods.h"

#include <algorithm>

void Letters::date(const Value& letter, double now)
{
    constexpr double validity = 30 * 86400000.0;
    letter.set("发送时间", Calendar::text(now));
    letter.set("过期时间", Calendar::text(now + validity));
}

void Letters::send(Player& player, const Value& letter, double now)
{
    int last = 0;
    for (const auto& [id, mail] : *player.mails)
        last = std::max(last, id.integer());
    // The copy lets one letter serve several players, each with an id and dates of its own.
    const Value mail = deepCopy(letter);
    mail.set("id", last + 1);
    mail.set("状态", 0);
    if (const auto* gifts = mail["附件"].as<List>())
        for (const Value& gift : *gifts)
            if (Goods::isEquipment(gift["类型"])) // The client shows what stands there, the claim needs the rest.
                gift.set("属性", Goods::shown(player, gift)["属性"]);
    date(mail, now);
    player.mails->set(last + 1, mail);
    player.newMails->set(last + 1, mail);
}

void Letters::deliver(Player& player, const Ref<List>& goods, const Value& letter, double now)
{
    const Ref<List> rest = Goods::giveWhatFits(player, goods);
    if (rest->length() == 0)
        return;
    // Writes into the caller's letter, which happens only when something found no room.
    letter.set("附件", rest);
    send(player, letter, now);
}
