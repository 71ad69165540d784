// The window's side of a turn. Only this folder's.
#pragma once

class World;

namespace Window {
bool IsHidden();            // minimised or hidden, not merely without focus
void Take(World& world);    // its events go to the input; closing it quits
void Wait(double seconds);  // until an event comes
void Show();                // the frame that was drawn
}  // namespace Window
