#include "ui/PriceWindow.h"

#include "ui/Tools/AlertSmall.h"

REFLECT(PriceWindow, GameWindow);

void PriceWindow::onPaid(const Text& notice)
{
    if (notice)
        AlertSmall::showF(notice);
    leave(true);
}
