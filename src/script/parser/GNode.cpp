#include "script/parser/GNode.h"

#include "object/stack.h"
#include "script/parser/Program.h"

REFLECT(GNode, Object, readonly(name), readonly(line), readonly(value), word, vartype, istatic, toString);

namespace {

const char* getName(GNodeType type)
{
    switch (type) {
#define NAME(TYPE)        \
    case GNodeType::TYPE: \
        return #TYPE;
        NAME(FunDecl)
        NAME(VarDecl)
        NAME(Params)
        NAME(MOP)
        NAME(LOP)
        NAME(COP)
        NAME(Stms)
        NAME(AssignStm)
        NAME(IfElseStm)
        NAME(WhileStm)
        NAME(ForStm)
        NAME(ReturnStm)
        NAME(FunCall)
        NAME(VarID)
        NAME(ConstID)
        NAME(EXPS)
        NAME(newClass)
        NAME(importStm)
        NAME(LOPNot)
        NAME(Nagtive)
        NAME(IDENT)
        NAME(ForInStm)
        NAME(newArray)
        NAME(newObject)
        NAME(Index)
        NAME(SWITCH)
        NAME(CASE)
        NAME(DEFAULT)
        NAME(TRY)
        NAME(CATCH)
        NAME(BREAK)
        NAME(CONTINUE)
        NAME(ELSEIF)
        NAME(PREINCREMENT)
        NAME(INCREMENT)
        NAME(ForEACHStm)
#undef NAME
    }
    return "";
}

} // namespace

GNode::GNode() = default;
GNode::~GNode() = default;

void GNode::construct(GNodeType type, const std::optional<Token>& token)
{
    gtype = type;
    this->token = token;
    if (token && type != GNodeType::IDENT)
        word = token->word;
}

Text GNode::name() const
{
    if (gtype == GNodeType::AssignStm)
        return childs[0]->name();
    return token ? token->word : Text();
}

Text GNode::toString() const
{
    std::string text;
    print(text, 0);
    return text;
}

void GNode::print(std::string& text, int depth) const
{
    checkStack();
    if (gtype == GNodeType::VarDecl || gtype == GNodeType::FunDecl)
        text.append(vartype.view()).append(" ");
    text.append(depth, '-').append(getName(gtype));
    if (token)
        text.append(" ").append(value().toText().view());
    text += '\n';
    for (const Ref<GNode>& child : childs)
        child->print(text, depth + 1);
}
