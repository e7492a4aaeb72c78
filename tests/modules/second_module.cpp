// A main module of a later version, as small as one can be.

#include "display/container.h"

class Config final : public Object {
public:
    static inline Value PF;
    static inline Text Platform;
    static inline Function FunReloadSwf;
    static inline double VerMain = 5.2;
};
class Main final : public Sprite { };

REFLECT(Config, Object, PF, Platform, FunReloadSwf, VerMain);
REFLECT(Main, Sprite);
