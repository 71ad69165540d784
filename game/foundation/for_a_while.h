// What happens for a while: a mark over a head, a banner, a dark screen.
//
// Whoever begins something ends it, whatever happens to him. `change(true)` is called when it begins, `change(false)`
// once when it ends: after its time, when the next one takes its slot, when the object is hidden, or when it goes. What
// comes next is `done`, and only the full time leads there.
//
//     Restart("takeOff", ForAWhile(seconds, [this](bool on) { Show(m_labelTakeOff, on); }));
//
// With a plain `After`, whatever is hidden meanwhile stays as it is for ever.
#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "core/ref.h"
#include "world/routine.h"

class ClipPlayer;

Routine ForAWhile(float seconds, std::function<void(bool on)> change, std::function<void()> done = {});
// While a clip plays, from its beginning; no name: the default one. Without a clip it is over at once.
Routine ForAWhile(Ref<ClipPlayer> player, std::string clip, std::function<void(bool on)> change,
                  std::function<void()> done = {});

// A change that stays, such as a fade: whoever is hidden meanwhile comes back with it.
void SwitchTo(const Ref<ClipPlayer>& player, std::string_view clip);

// For longer routines: a local variable, made before the first wait, whose call comes when the routine ends.
class AtEnd {
public:
    explicit AtEnd(std::function<void()> call) : m_call(std::move(call)) {}
    AtEnd(const AtEnd&) = delete;
    AtEnd& operator=(const AtEnd&) = delete;
    ~AtEnd();

private:
    std::function<void()> m_call;
};
