// Starts the services and the display, plays the logo while the first assets load, and opens the title. A restart does
// the same again.

#pragma once

#include "ui/classic/TmpMovieClip_Ori.h"

class MainClass final : public Object {
public:
    void construct();
    void startF();

private:
    void LogoF();
    void onLoaded();
    void onAnimationEnd();
    void openTitle();
    void on重启();

    bool isLoaded = false;
    bool isAniend = false;
    Ref<TmpMovieClip_Ori> m_logo;
};

template <>
Class& classOf<MainClass>();
