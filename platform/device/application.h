// The program's window and life: one turn after the other until somebody quits.
#pragma once
#include <functional>
#include <string>

class World;

namespace Application {
// Makes the window with its OpenGL context, which is then current; without a display, a picture off screen instead.
// False: neither is to be had, which is logged. Everything else works without a window, too.
[[nodiscard]] bool OpenWindow(const std::string& title, int width, int height);
void CloseWindow();

int Run(World& world);                         // until Quit; the caller destroys the world afterwards
void Quit();                                   // after the current frame
void WhileHidden(std::function<void()> step);  // ten times a second in place of frames
void SetFrameRate(int perSecond);
void SetVerticalSync(bool on);
void KeepScreenOn(bool on);
double SecondsSinceBoot();  // counts sleep; no clock change touches it
}  // namespace Application
