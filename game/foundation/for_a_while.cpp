/*
 * Undoes a temporary change however its routine ends. The ScopeExit lives in an inner block, so it
 * acts both after the wait and when a stopped routine is destroyed; `onDone` follows the block and
 * is reached only after a full wait.
 */
#include "game/foundation/for_a_while.h"

#include "core/log.h"
#include "game/foundation/frame_routines.h"
#include "world/clip.h"

// An exception that left a destructor would end the program.
ScopeExit::~ScopeExit() { LogExceptions(m_call); }

Routine ForAWhile(float seconds, std::function<void(bool)> onChange, std::function<void()> onDone) {
    {
        const ScopeExit switchOff([&onChange] { onChange(false); });
        onChange(true);
        if (seconds > 0) co_await Seconds(seconds);
    }
    if (onDone) onDone();
}

Routine ForAWhile(Ref<ClipPlayer> player, std::string clip, std::function<void(bool)> onChange,
                  std::function<void()> onDone) {
    {
        const ScopeExit switchOff([&onChange] { onChange(false); });
        onChange(true);
        Utility::Replay(player, clip);
        while (player && player->IsPlaying(clip)) co_await NextFrame();
    }
    if (onDone) onDone();
}

void SwitchToClip(const Ref<ClipPlayer>& player, std::string_view clip) {
    const Ref<ClipState> state = player ? player->State(clip) : Ref<ClipState>();
    if (!state) return;
    // Compares the part after the last slash: "rig/Fade" matches "Fade". Without a slash, npos + 1
    // wraps to 0 and the whole name is compared.
    for (const Ref<Clip>& asset : player->clips)
        if (asset && asset->name.substr(asset->name.rfind('/') + 1) == clip) player->defaultClip = asset;
    player->playOnShow = true;
    Utility::Replay(player);
}
