#include "game/screens/lobby_screens.h"

constinit LobbyScreens LobbyScreens::s_nobody;
constinit LobbyScreens* LobbyScreens::s_answering = &s_nobody;  // those who answer say so before the program begins
