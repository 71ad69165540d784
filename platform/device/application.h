// The program's window and main loop.
#pragma once
#include <functional>
#include <string>

class World;

namespace Application {
bool HasDisplay();  // true if the environment names a display or a video driver
// Opens the window and makes its OpenGL context current. Without a display, it draws off screen instead. Returns false
// if that fails, after logging the reason and, with a display, showing it. The other functions need no window.
[[nodiscard]] bool OpenWindow(const std::string& title, int width, int height);
void CloseWindow();
void OnNewContext(std::function<void()> call);                      // called after a lost context has been replaced
void ShowError(const std::string& title, const std::string& text);  // waits until the message is closed

int Run(World& world);                                // returns after Quit; the caller then destroys the world
void Quit();                                          // ends the program after the current frame
void SetStepWhileHidden(std::function<void()> step);  // called about ten times per second while the window is hidden
void SetFrameRate(int perSecond);                     // approximate: frames usually last a whole number of refreshes
void SetVerticalSync(bool on);  // on: draws at every refresh if possible; off: at SetFrameRate's rate
void KeepScreenOn(bool on);
double SecondsSinceBoot();  // includes sleep; unaffected by clock changes
}  // namespace Application
