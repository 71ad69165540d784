// Pages outside the game.
#pragma once
#include <string>

void OpenLink(const std::string& address);  // the player is told when nobody can open it
