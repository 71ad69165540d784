#include "game/ui/lobby/hints/panel_tutorial_win_chest.h"

#include "game/tutorial/highlight.h"

bool PanelTutorialWinChest::IsCompleted() { return Highlight::IsDone("TUTO_WINCHEST"); }
