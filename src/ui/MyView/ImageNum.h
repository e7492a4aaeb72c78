// A number, or another short text, made of pictures: "img_FONTNum_7" for each character, "img_FONTFrontWidth" as wide
// as a cell. The point is called 小数点, the minus 减.

#pragma once

#include "assets/atlas/SwfImage.h"
#include "display/container.h"

class ImageNum final : public Sprite {
public:
    static inline Text SWFDefault = "SWF_Default"; // The library for those that name none.

    // Released pictures of a font wait for the next number instead of being made anew.
    static void addNeed缓存(const Text& font, bool keeps = true);
    static void removeNeed缓存(const Text& font = nullptr); // `font`: null for all, which also empties the pool.
    static void _手动缓存(const Text& font, const Text& library); // Makes five pictures of each digit to begin with.
    static void clearF();

    void construct(const Text& font, const Text& library);
    void destroyF() { dispose(); }
    void dispose() override;

    void showF(const Value&); // Null shows nothing.
    void appendShowF(const Value&); // Adds it behind what shows.
    // Counts from `start` to `end`. `onEnd` comes a frame after the end was shown.
    void runF(const Function& onEnd, double start, int end, int frames, const Text& head = "", const Text& tail = "");

    // "父对象": takes the place of this image, or fills this sprite. "x" and "y" move the number there.
    // "对齐": 左, 中 or 右, by the first cell; from the next text on, as "间隔", the room between characters, and
    // "最少位数", which zeros in front fill. "万": from this number on, ten thousands are counted.
    // "颜色": the tint; "局部颜色" only that of later characters; "颜色仅数字" spares what is no digit.
    // "stage监听": the number goes when it leaves the stage.
    void setValue(const Text& key, const Value& value = nullptr);
    Value getValue(
        const Text& name); // "右边x": where the text ends, in the coordinates of the replaced object's parent.
    Ref<List> addSource(const Ref<List>& entries = list()) const; // What the asset manager must load for it.

    Text NowStr; // The text without the zeros in front.

private:
    struct Glyph {
        std::string name; // The picture's name.
        Ref<SwfImage> image; // Null when the library lacks it.
        bool isDigit;
    };

    void takePlaceOf(const Ref<DisplayObject>&);
    void release();
    void tint(const Glyph&) const;
    void onRun();
    DisplayObject& placed();
    double textWidth() const;

    Text m_font;
    Text m_library;
    Ref<Sprite> m_layer;
    std::vector<Glyph> m_glyphs;
    int m_cell = 0; // A cell's width.
    double m_gap = 0;
    Text m_align = "左";
    int m_fewest = -1;
    int m_color = -1; // The tint; -1 for none.
    bool m_tintsDigits = false;
    double m_tenThousands = -1; // The number from which ten thousands are counted; -1: never.
    bool m_fillsSprite = false;

    Function m_onEnd;
    double m_now = 0;
    int m_end = 0;
    double m_step = 0;
    int m_framesLeft = 0;
    Text m_head;
    Text m_tail;
};

template <>
Class& classOf<ImageNum>();
