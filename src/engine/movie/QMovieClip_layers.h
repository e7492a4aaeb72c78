// What a clip knows of its layers and of the entry that one shows. Only for the clip's own sources.

#pragma once

#include "engine/movie/LargeImage.h"
#include "engine/movie/QImage.h"
#include "engine/movie/QMovieClip.h"
#include "engine/movie/QPDParticleSystem.h"
#include "engine/movie/QShap.h"
#include "engine/movie/QSprite3D.h"
#include "engine/movie/QTextField.h"

struct QMovieClip::Layer {
    Value entry; // The entry of the last pass. The same one again changes nothing.
    Value keyframe; // The entry's keyframe: only place and alpha change within it.
    Ref<DisplayObject> element; // What it shows, or null.
    Ref<DisplayObject> placed; // The element, or what shows it in part and so has its place.
    bool isGivenAway = false; // Somebody else has taken its picture.
    bool isOpaque = false; // A picture that needs no blending while it doesn't fade.
    bool isMasked = false;
    Value masks; // The table's entry that makes it a mask, for as long as its keyframe.
    bool isAltered = false; // Its keyframe gave the element a look of its own.

    // One of each kind, kept for the next time.
    Ref<QImage> img;
    Ref<QPDParticleSystem> pdc;
    Ref<QMovieClip> mc;
    Ref<LargeImage> li;
    Ref<QShap> c;
    Ref<QTextField> tf;
    Ref<QSprite3D> sp3d;
};

struct QMovieClip::Item {
    int layer;
    Value entry;
    Value keyframe;
    Value library;
    bool isFromOverlay;

    Text name() const { return keyframe["mcName"].text(); }
    bool isNamed(std::string_view part) const { return name().contains(part); }
};
