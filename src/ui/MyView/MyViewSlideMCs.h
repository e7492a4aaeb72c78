// Makes lists of the "slide_" children of a screen.
//
// Such a child holds "_layer", as large as the list's window, and "one", whose symbol is that of the rows and whose
// place is that of the first row. It may hold "one2": beside or below "one" it shows the way and the distance to the
// next row, off both ways it is every second row. "_滑动条" is a scroll bar. Metadata: "方向" x across, "边界" how far
// it goes, "w" and "h" from row to row or "mid" between them, "每排数量" in a line, "one大小" [left, right, top,
// bottom] of a row that takes touches, "透明区域" touches count between the rows, too.
//
//     lists->addSlideMc("邮件", ::list({ rows, bind<&MailWindow::onRow>(this) }));

#pragma once

#include "assets/atlas/SwfSprite.h"
#include "ui/MyView/MySlideMC.h"
#include "ui/MyView/MySlideMC_defaultOne.h"

class MyViewSlideMCs final : public Object {
public:
    void construct(const Ref<Container>& view); // All lists are hidden at first.
    void destroyF();

    Ref<MySlideMC> getSlide(const Text& name) const; // Null when there is none.
    // Shows the list with these rows, which stay the caller's, from its start. [rows, callback]: it gets the index.
    void addSlideMc(const Text& name, const Value& rowsAndCallback);
    void renewSlideMc(const Text& name, const Value& rowsAndCallback); // The list stays where the player has it.
    Text getOneClass_ByName(const Text& name, int count = -1) const; // The symbol of a row, or of that one.
    Ref<SwfSprite> getSlideOne_ByNameFromSwf(const Text& library, const Text& name) const;
    Ref<MySlideMC_defaultOne> getDefaultOne(const Text& library, const Text& name) const;

    Ref<Map> DicMc = dictionary();
    Ref<Map> Dic_Meta = dictionary(); // How the rows of each list lie.

private:
    void addList(const Ref<Container>& child);
    static void measure(const Ref<Map>& layout, bool& isAcross, const DisplayObject& one, const DisplayObject& next,
        const DisplayObject& window);
    Ref<List> place(const Ref<MySlideMC>&, const Value& layout, const Ref<List>& rows) const;

    Ref<Map> m_templates = dictionary();
};

template <>
Class& classOf<MyViewSlideMCs>();
