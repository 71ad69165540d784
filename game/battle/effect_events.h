// Effects of weapons, consumables and boxes that the server begins and ends.
#pragma once
#include <map>
#include <optional>

#include "game/foundation/concern_of.h"
#include "game/net/protocol/battle_messages.h"

class GameManager;

class EffectEvents : public ConcernOf<GameManager, EffectEvents> {
public:
    void OnNotifyEffectEvent(const CPData_NotifyEffectEvent& data);

private:
    std::optional<CPData_NotifyEffectEvent> m_last;
};
