// A text that the player types. The typing itself goes on in a NativeText, which lies above the whole display; this
// object stands in the layout and keeps it there.

#pragma once

#include "display/container.h"

class Bitmap;
class MainManagerOne;
class NativeText;

class MyTextInput final : public Sprite {
public:
    // Replaces a child whose name says what is typed there, such as "txi_密码_密码_对齐左_默认请输入密码": the key,
    // then options. Null when there is no such child. `color`: a word (红, 白, 黑, 黄) or a number. `stage`: where the
    // text lies; null for the usual place.
    static Ref<MyTextInput> getNewOne(const Ref<Container>& sprite, const Text& name, double size = 0,
        const Value& color = "白", const Ref<Container>& stage = nullptr);
    // Pop-ups hide all inputs, which would cover them, and show them again. Hides are counted, also for inputs that are
    // made meanwhile.
    static void onHideF(bool hides);
    static void DestroyALL();

    void construct(double width, double height, double size = -1); // Takes units of the design stage.
    void initF(const Ref<Container>& stage = nullptr);
    void destroyF() { dispose(); }
    void dispose() override;

    Text text() const; // "" while the default text shows.
    void text(const Text&);
    // "颜色" (word or number), "对齐" (左, 中, 右), "隐藏" (counted), "密码", "仅数字", "仅英文", "仅数字英文", "字号",
    // "可编辑". When the player leaves the input, "最大长度" cuts the text (a number, or {"长度", "中文"} where Chinese
    // characters can count double), then "输入事件" is called with the key. "默认文字" shows while it is empty.
    void setValue(const Text& key, const Value& value = nullptr);
    void setFocus();
    Ref<Bitmap> getBitmapData() const;

    Text Name; // The key.
    Ref<NativeText> ST;
    Text strDefault;

private:
    void follow();
    void place();
    void onFocusIn();
    void onFocusOut();
    void settle();
    bool showsDefault() const;
    void setDefault(const Text&);

    double m_width = 0;
    double m_height = 0;
    double m_size = 0;
    Value m_longest;
    Function m_onChange;
    int m_shows = 1; // The shows less the hides: visible from 1 on.
    bool m_isPassword = false;
    Ref<MainManagerOne> m_loop;
};

template <>
Class& classOf<MyTextInput>();
