// Covers the screen while the libraries of the next one load: a picture, the share that is done, and a tip.

#pragma once

#include "assets/atlas/SwfMovieClip.h"

class LoadingView final : public Object {
public:
    static inline Text STR前缀 = ""; // The text in front of the percentage.
    static inline bool Need外部背景图 = false; // Shows a picture of the package, chosen by the background's number.
    static inline Ref<List> ArrTips;
    static inline Ref<List> ArrBack = list(); // Clips of the program, by name.

    void construct(int all, int id = -1); // `all`: how many things will load. `id`: the background's number.
    void onShowProgess(int per);
    void destroyF();

    int per = 0;

private:
    void setNowper(const Value& progress);
    void loadPicture(int id);
    void follow();

    Ref<Sprite> m_layer;
    Ref<SwfSprite> m_back;
    Ref<DisplayObject> m_marker;
    int all = 0;
    int now = 0; // What is left, the one that is loading included.
    int lastPer = 0;
    int nextPer = 0;
    int minX = 0, maxX = 0; // The marker's way.
};

template <>
Class& classOf<LoadingView>();
