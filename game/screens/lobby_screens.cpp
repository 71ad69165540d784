#include "game/screens/lobby_screens.h"

constinit LobbyScreens LobbyScreens::s_default;
constinit LobbyScreens* LobbyScreens::s_current = &s_default;  // replaced before main() if the program has a lobby
