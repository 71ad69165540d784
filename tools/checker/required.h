// assets/required.csv: names of content that code depends on.
//
//   Kind,Owner,Name,Mark
//   clip,PanelMatchFinder,MatchFinderOutro,!   each layout with this component has a ClipPlayer with the clip;
//                                              "!": it must end, "~": it must loop
//   list,PanelOutgameBottom,m_buttons,5        the list has that many entries
//   term,,WaitRequest,                         the term has a text
//   sprite,,IconTrophy_Cash,                   the sprite is in the built-in atlas
//   bank,,VOX_WIN,2                            the sound bank has at least this many sounds
// All other kinds are kinds of built-in resources: template, scene, sound, texture, text ...
#pragma once
#include <string>
#include <vector>

#include "io/files.h"

struct RequiredName {
    std::string kind, owner, name, mark;
    int line = 0;
};
std::vector<RequiredName> ReadRequired(const Path& file);  // empty without the file; throws DataError
