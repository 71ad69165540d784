// The program's window and life: one turn after the other until somebody quits.
#pragma once
#include <functional>
#include <string>

class World;

namespace Application {
bool HasDisplay();  // the environment names one: somebody may be looking
// Makes the window with its OpenGL context, which is then current; only where no display is named, a picture off screen
// instead. False: it is not to be had, and the player and the log were told why. Everything else works without, too.
[[nodiscard]] bool OpenWindow(const std::string& title, int width, int height);
void CloseWindow();
void OnNewContext(std::function<void()> call);  // the one before is lost, with all that was on the card
void ShowError(const std::string& title, const std::string& text);  // a box until it is closed; needs no window

int Run(World& world);                         // until Quit; the caller destroys the world afterwards
void Quit();                                   // after the current frame
void WhileHidden(std::function<void()> step);  // ten times a second in place of frames
void SetFrameRate(int perSecond);              // about: each frame lasts equally many refreshes of the screen
void SetVerticalSync(bool on);                 // on: one refresh, whatever the frame rate
void KeepScreenOn(bool on);
double SecondsSinceBoot();  // counts sleep; no clock change touches it
}  // namespace Application
