/*
 * Spawns a row from a hidden template for each hit and lets it fly. The row sets its text and
 * colour once, then a coroutine moves, scales and fades it frame by frame. However the coroutine
 * ends, it reports through onStop, and the manager drops the row from its list and destroys it.
 */
#include "game/battle/display/damage_numbers.h"

#include <algorithm>

#include "core/text.h"
#include "game/battle/camera/camera_manager.h"
#include "game/foundation/for_a_while.h"
#include "game/kit/rows.h"
#include "game/refdata/common_enums.h"
#include "world/world.h"

COMPONENT(UIDamageNumberManager, MonoBehaviourObject)
COMPONENT(UIDamageNumberItem, MonoBehaviourObject)

using CommonDefine::eDamageParts;

static constexpr float GROWN_SCALE = 1.7f, SHRUNK_SCALE = 0.8f;

void UIDamageNumberManager::OnWake() { Show(originalObject, false); }

void UIDamageNumberManager::Add(Vector3 worldPos, int32_t weaponId, int32_t damage, int32_t hitPart, bool isInvincible,
                                int32_t direction) {
    const Ref<UIDamageNumberItem> item = AddRow<UIDamageNumberItem>(originalObject, Host());
    if (!item) return;
    // Captures the manager by plain pointer, so the manager has to outlive the coroutines of its
    // rows.
    item->onStop = [this](UIDamageNumberItem& number) { Stop(number); };
    item->Play(worldPos, weaponId, damage, hitPart, isInvincible, direction);
    m_itemList.push_back(item);
}

void UIDamageNumberManager::Stop(UIDamageNumberItem& item) {
    // Erasing first makes a second call for the same number find nothing, so it is destroyed once.
    if (std::erase(m_itemList, Ref<UIDamageNumberItem>(&item)) > 0) item.Host()->Destroy();
}

// -- a single damage number

enum NumberColor { INVINCIBLE, SHIELD, VEHICLE, RIDER };  // the order of m_numberColors

static NumberColor ColorOf(int32_t hitPart) {
    // Relies on the car parts lying together in the enum. Parts outside this range other than the
    // shield count as the rider.
    if (hitPart >= int32_t(eDamageParts::CAR_BODY) && hitPart <= int32_t(eDamageParts::CAR_ROCKER)) return VEHICLE;
    return hitPart == int32_t(eDamageParts::SHIELD) ? SHIELD : RIDER;
}

void UIDamageNumberItem::Play(Vector3 worldPos, int32_t weaponId, int32_t damage, int32_t hitPart, bool isInvincible,
                              int32_t direction) {
    m_colorIndex = isInvincible ? INVINCIBLE : ColorOf(hitPart);
    if (isInvincible)
        labelDamage->SetTerm("IngameInvincibility");
    else
        labelDamage->SetText(Format("-{0}", damage));
    if (!isInvincible) Show(spriteSoulIcon, false);
    SetColor(m_colorIndex);
    Restart("CoFly", CoFly(worldPos, weaponId, direction));
}

void UIDamageNumberItem::SetColor(int index) {
    if (index < 0 || size_t(index) >= m_numberColors.size()) return;
    const CNumberColor& color = m_numberColors[size_t(index)];
    labelDamage->SetTint(color.FontColor);
    labelDamage->SetOutlineTint(color.OutlineColor);
    spriteSoulIcon->SetTint(color.FontColor);
}

void UIDamageNumberItem::SetAlpha(int index, float progress) {
    if (index < 0 || size_t(index) >= m_numberColors.size()) return;
    const CNumberColor& color = m_numberColors[size_t(index)];
    labelDamage->SetAlpha(color.FontAlpha.At(progress));
    Color outline = labelDamage->outlineTint;
    outline.a = color.OutlineAlpha.At(progress);
    labelDamage->SetOutlineTint(outline);
}

Vector3 UIDamageNumberItem::Pos3DToPos2D(Vector3 worldPos) {
    const Vector3 at = CameraManager::Instance().WorldToScreenPos(worldPos);
    return {at.x, at.y, 0};
}

// The number flies in world space, so that it stays at its target while the view turns.
Routine UIDamageNumberItem::CoFly(Vector3 at, int32_t weaponId, int32_t direction) {
    const ScopeExit notifyStop([this] {
        if (onStop) onStop(*this);
    });
    Vector3 velocity = addForce;
    _position(Pos3DToPos2D(at));
    const bool isTwinBow = weaponId == int32_t(CommonDefine::eWeaponType::TWINBOW);
    // For a twin bow, direction 1 flips the sideways speed and 2 keeps it. For other weapons a
    // start left of x = 0 flips it, which is why the position is set first.
    if (isTwinBow ? direction == 1 : _position().x < 0) velocity.x = -velocity.x;
    // Progress, not seconds: with addTime 2 the flight lasts half a second. addTime must be above
    // 0, or the loop never ends.
    for (float time = 0; time < 1;) {
        co_await NextFrame();
        const float delta = WorldClock().delta;
        time += delta * addTime;
        velocity -= gravity * delta;
        at += velocity * delta;
        _position(Pos3DToPos2D(at));
        // With scaleTime 0.3, progress 0.15 gives 1.35 and 0.3 gives 1.7. Then the number shrinks:
        // 0.65 is halfway and gives 1.25.
        float scale = 1 + (GROWN_SCALE - 1) * time / scaleTime;
        if (time >= scaleTime) {
            // The last frame can overshoot 1; the clamp stops the scale at 0.8.
            const float progress = std::clamp((time - scaleTime) / (1 - scaleTime), 0.f, 1.f);
            scale = GROWN_SCALE + (SHRUNK_SCALE - GROWN_SCALE) * progress;
            SetAlpha(m_colorIndex, progress);
        }
        Host()->SetLocalScale(Vector3(scale));
    }
}
