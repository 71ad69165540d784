// The window's side of a turn. Only this folder's.
#pragma once

class World;

namespace Window {
bool IsHidden();            // minimised or hidden, not merely without focus
void Take(World& world);    // its events go to the input; closing it quits
void Wait(double seconds);  // until an event comes
void Show();                // the frame that was drawn

// The screen has changed, or what is wanted of it.
void FollowScreen();
double RefreshRate();                 // of the screen with the window; 0: there is none, or nobody knows
bool WaitForRefreshes(int perFrame);  // false: the driver can't make shown frames wait so long
}  // namespace Window
