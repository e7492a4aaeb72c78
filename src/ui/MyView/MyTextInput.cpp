#include "ui/MyView/MyTextInput.h"

REFLECT(MyTextInput, Object, onHideF, DestroyALL);

void MyTextInput::onHideF(bool) { }
void MyTextInput::DestroyALL() { }
