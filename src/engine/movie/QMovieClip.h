// A clip of an engine library, played frame by frame.

#pragma once

#include "engine/movie/IMovieDisplay.h"
#include "engine/movie/QSprite.h"

class QMovieClip : public QSprite {
public:
    static constexpr const char* EVENT_FRAME_COMPLETE = "qframeComplete"; // The end of the label or the clip.
    static constexpr const char* EVENT_MOVE = "move";
    static constexpr const char* EVENT_ENTER_FRAME = "qenterFrame";
    static constexpr const char* EVENT_MC_NAME = "mcName";
    static constexpr const char* EVENT_MC_FONT = "mcFont";
    static constexpr const char* EVENT_AREA = "area";
    static constexpr const char* EVENT_GOTOANDPLAYLABEL = "gotoAndPlayLabel";
    static constexpr const char* EVENT_ADD_EFFECT_FLOOR = "addEffectFloor";
    static constexpr const char* EVENT_MC_PROP = "mcProp";
    static constexpr const char* EVENT_MC_DISPOSE = "EVENT_MC_DISPOSE";
    static constexpr const char* EVENT_MC_INIT = "EVENT_MC_INIT";
    static constexpr const char* EVENT_MC_FRAME_GET_WORKER_FIN = "EVENT_MC_FRAME_GET_WORKER_FIN";
    static constexpr const char* EVENT_ADD_AROUND_SOUND = "EVENT_ADD_AROUND_SOUND";
    static constexpr const char* EVENT_FRAME_INFO = "EVENT_FRAME_INFO";
    static constexpr const char* EVENT_ADD_MOVIE_CLIP = "EVENT_ADD_MOVIE_CLIP";
};

template <>
Class& classOf<QMovieClip>();
