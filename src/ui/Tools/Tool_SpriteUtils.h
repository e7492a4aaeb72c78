// Operations on what atlas libraries build: measuring, placing, wrapping, copying and replacing it.

#pragma once

#include "display/container.h"

class Bitmap;
class BTN_Gpu;
class ImageNum;
class SwfMovieClip;

class Tool_SpriteUtils final : public Object {
public:
    static Value getORISprite(Arguments classOrName); // Makes clips of the program, too. Null when there is none.

    // Controls in the place of a layout's children
    static Ref<BTN_Gpu> getBtn(const Ref<Container>& sprite, const Text& name); // Null when there is no such child.
    static Ref<BTN_Gpu> onWrapBtn(const Ref<DisplayObject>& child);
    // The placeholder's class link tells what is missing: "img_FONT_swfLIBRARY_颜色FF0000_对齐中". Null without one.
    static Ref<ImageNum> onGetImageNum(
        const Text& font, const Ref<Container>& sprite, const Text& name, const Text& library = nullptr);
    // All children "num_NAME_字体FONT_颜色FF0000_对齐中_swf_LIBRARY", by "num_NAME".
    static Ref<Map> onGetAll_ImageNum(
        const Ref<Container>& sprite, const Text& font = nullptr, const Text& library = nullptr);
    // Adds named children to the map: "tx..." by their names, others by the kind of their symbol and their names.
    static void onCreatAllChild(const Ref<Container>& sprite, const Ref<Map>& into, const Ref<List>& kinds = nullptr);
    // Puts it where the former one is, in front of which it then lies: also in all frames of a clip.
    static void onTakePlace(const Ref<DisplayObject>& object, const Ref<DisplayObject>& former);
    static void onAddchild_ChangeParent(const Ref<Container>& parent, const Ref<DisplayObject>& child); // Wraps it.

    // Places: `bounds` of a clip are those of all its frames, in whole units.
    static Rectangle getBounds(const Ref<DisplayObject>& object, const Ref<DisplayObject>& space);
    static void onFitByMiddlePoint(const Ref<DisplayObject>&, const Ref<List>& point); // [x, y]
    static void onFitByBottom(const Ref<DisplayObject>&, const Ref<List>& point);
    static void onFitByTop(const Ref<DisplayObject>&, const Rectangle& box, bool shrinks = false);
    static void onScalAndFitToRec(const Ref<DisplayObject>&, const Rectangle& box, const Text& horizontal = "中",
        const Text& vertical = "中"); // 左, 中, 右 and 上, 中, 下

    // Looks
    static Ref<Sprite> cloneSprite(const Ref<Container>&); // Copies its sprites and images.
    static void changeColor(const Ref<DisplayObject>&, unsigned color);
    static Ref<Bitmap> onDrawToBitmapData(const Ref<DisplayObject>&);
    static void addRecMask(const Ref<DisplayObject>&, const Value& rectangle); // Null takes the mask away.

    // What is in them
    static Value getMetaData_FromSPR(const Ref<DisplayObject>&);
    static void removeChildren(const Ref<Container>& sprite, int first = 0, int last = -1, bool dispose = false);
    static void onReplaceChild(const Ref<SwfMovieClip>&, const Text& symbol, const Function& factory = nullptr);
    // `names`: child to symbol of the library. Only for a view that holds a single image.
    static void onAutoReplaceChildFromDefaultSwf(
        const Ref<Container>& view, const Ref<Map>& names, const Text& library);
};

template <>
Class& classOf<Tool_SpriteUtils>();
