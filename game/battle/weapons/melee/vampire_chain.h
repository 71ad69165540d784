// A line from an attacker to the victim whose health is drained. The line disappears at once unless the victim is the
// local player during a rush.
#pragma once
#include "game/foundation/mono_behaviour_object.h"
#include "render/render.h"

class NetworkPlayer;

class VampireChain : public MonoBehaviourObject {
public:
    Ref<LineRenderer> m_vampireLine;
    FIELDS(m_vampireLine)

    void Init(Ref<NetworkPlayer> attacker, Ref<NetworkPlayer> victim);
    void SetShootTrans(Ref<Object> from) { LineRootTrans = std::move(from); }

protected:
    void OnLateFrame() override;

private:
    Ref<Object> LineRootTrans;
    Ref<NetworkPlayer> m_from, m_to;
};
