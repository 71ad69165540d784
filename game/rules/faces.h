// Decides the faces of the players' riders. Every client shows the same ones.
#pragma once
#include <cstdint>
#include <string>

// The name of the face in `Prefab/faces/`, such as "bot07"; "" if there is none. A bot has the face that its portrait
// shows. Nobody knows what a human looks like, so humans have the face of one of the bots.
std::string FaceOf(int64_t playerPID);
