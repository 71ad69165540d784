/*
 * Switches a tab's content together with its selected look.
 */
#include "game/lobby/progression/rankings/rank_tab.h"

#include "ui/widget.h"

void RankTab::Active(bool isSelected) {
    Show(OnObject, isSelected);
    Show(InfoObject, isSelected);
    Show(OffObject, !isSelected);
}
