/*
 * Plays a piece of equipment's default clip and hides the piece once the clip's length has passed,
 * and switches its collider.
 */
#include "game/battle/rider/enemy_equip.h"

COMPONENT(EnemyEquip, MonoBehaviourObject)
COMPONENT(EscapeEquip, MonoBehaviourObject)
COMPONENT(Scope, MonoBehaviourObject)

void EnemyEquip::PlayAnimation() {
    if (!m_equipAnim) return;
    m_equipAnim->Stop();
    if (const Ref<ClipState> state = m_equipAnim->Play())
        Restart("hide", After(state->Length(), [this] { SetActive(false); }));
}

void EnemyEquip::EnableCollider(bool on) {
    if (m_coll) m_coll->SetEnabled(on);
}
