// Changes that last for a limited time: a mark above a head, a banner, a dark screen.
//
// `onChange(true)` is called at the start, and `onChange(false)` exactly once at the end: when the time is over, when
// another routine of the same name replaces this one, or when the object is hidden or destroyed. The last two cases
// skip `onDone`.
//
//     Restart("takeOff", ForAWhile(seconds, [this](bool on) { Show(m_labelTakeOff, on); }));
//
// Don't use `After` for this: hiding the object stops it, and the change would never be undone.
#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "core/ref.h"
#include "world/routine.h"

class ClipPlayer;

Routine ForAWhile(float seconds, std::function<void(bool on)> onChange, std::function<void()> onDone = {});
// Plays the clip from its beginning and lasts until its end. An empty name plays the default clip, a missing clip ends
// at once.
Routine ForAWhile(Ref<ClipPlayer> player, std::string clip, std::function<void(bool on)> onChange,
                  std::function<void()> onDone = {});

// Plays the clip, and makes it the default one, which also plays whenever the object is shown again. Use it for lasting
// changes such as a fade.
void SwitchToClip(const Ref<ClipPlayer>& player, std::string_view clip);

// Calls a function when its block ends, even if the routine is stopped. Create it before the first wait.
class ScopeExit {
public:
    explicit ScopeExit(std::function<void()> call) : m_call(std::move(call)) {}
    ScopeExit(const ScopeExit&) = delete;
    ScopeExit& operator=(const ScopeExit&) = delete;
    ~ScopeExit();

private:
    std::function<void()> m_call;
};
