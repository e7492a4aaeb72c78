#include "Games/Models/views/ask_player.h"

#include "ui/Tools/AlertWindow.h"

void askPlayer(const Text& question, const Function& onAnswer)
{
    AlertWindow::showF(question, nullptr, onAnswer, true, true, onAnswer, false);
}
