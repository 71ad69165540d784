// The rope between two players, shown when the local player isn't the one who pulls.
#pragma once
#include "game/foundation/mono_behaviour_object.h"
#include "render/render.h"

class NetworkPlayer;

class HarpoonChain : public MonoBehaviourObject {
public:
    Ref<LineRenderer> m_harpoonLine;
    FIELDS(m_harpoonLine)

    void Init(Ref<NetworkPlayer> puller, Ref<NetworkPlayer> pulled);
    void SetShootTrans(Ref<Object> from) { LineRootTrans = std::move(from); }
    void Remove() { Host()->Destroy(); }

protected:
    void OnLateFrame() override;

private:
    Ref<Object> LineRootTrans;
    Ref<NetworkPlayer> m_from, m_to;
};
