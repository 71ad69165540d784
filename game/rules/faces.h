// Decides the faces of the players' riders. Every client shows the same ones.
#pragma once
#include <cstdint>
#include <string>

// Returns the name of a face in `Prefab/faces/`, such as "bot07", or "" if the tables have no bots. A bot has the face
// of its portrait. All other players have the face of one of the bots.
std::string FaceOf(int64_t playerPID);
