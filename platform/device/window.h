// The window's part of the main loop. Private to this folder.
#pragma once

class World;

namespace Window {
bool IsHidden();                  // minimised or hidden, not merely without focus
void HandleEvents(World& world);  // passes the window's events to Input; closing the window quits
void Wait(double seconds);        // waits for an event, at most this long
void Show();                      // displays the drawn frame
void SetScreenSize(int width, int height, float density);  // a turned device gives the game a screen of another shape

// Call it when the screen or the wanted frame rate has changed.
void UpdateFramePace();
double RefreshRate();                 // refreshes per second; 0 if unknown
bool SetSwapInterval(int refreshes);  // least refreshes per frame; 0 turns vertical sync off; false if unsupported
}  // namespace Window
