// The names on which code depends: assets/required.csv.
//
//   Kind,Owner,Name,Mark
//   clip,PanelMatchFinder,MatchFinderOutro,!   a player in each layout with that component has the clip;
//                                              "!": it ends and has a length, "~": it loops
//   list,PanelOutgameBottom,m_buttons,5        the list has that many entries
//   term,,WaitRequest,                         a text is translated
//   sprite,,IconTrophy_Cash,                   the built-in atlas has it
//   bank,,VOX_WIN,2                            a sound bank with at least so many sounds
// Any other kind is that of a built-in resource: template, scene, sound, texture, text ...
#pragma once
#include <string>
#include <vector>

#include "io/files.h"

struct RequiredName {
    std::string kind, owner, name, mark;
    int line = 0;
};
std::vector<RequiredName> ReadRequired(const Path& file);  // none without the file; throws DataError
