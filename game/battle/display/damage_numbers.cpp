#include "game/battle/display/damage_numbers.h"

#include <algorithm>

#include "core/text.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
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
    const Ref<PanelIngameProfile> badges = PanelIngameProfile::Instance_noneCreate();
    const Ref<UIIngameProfile> badge = badges ? badges->NearestEnemyBadge(worldPos) : Ref<UIIngameProfile>();
    if (isInvincible && badge && !badge->ShouldShowInvincible()) return;
    const Ref<UIDamageNumberItem> item = AddRow<UIDamageNumberItem>(originalObject, Host());
    if (!item) return;
    item->onStop = [this](UIDamageNumberItem& number) { Stop(number); };
    item->badge = badge;
    item->startTime = WorldClock().now;
    if (!direction)  // gives each pellet of a shotgun a place of its own
        item->place = int(std::ranges::count_if(m_itemList, [&](const Ref<UIDamageNumberItem>& other) {
            constexpr double SAME_SHOT_SECONDS = 0.1;
            return other->badge == badge && item->startTime - other->startTime < SAME_SHOT_SECONDS;
        }));
    item->Play(worldPos, weaponId, damage, hitPart, isInvincible, direction);
    m_itemList.push_back(item);
}

void UIDamageNumberManager::Stop(UIDamageNumberItem& item) {
    if (std::erase(m_itemList, Ref<UIDamageNumberItem>(&item)) > 0) item.Host()->Destroy();
}

// -- a single damage number

enum NumberColor { INVINCIBLE, SHIELD, VEHICLE, RIDER };  // the order of m_numberColors

static NumberColor ColorOf(int32_t hitPart) {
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

// Moves the number next to the badge, so that it doesn't cover the health bar.
void UIDamageNumberItem::AvoidBadge(float progress) {
    const Ref<Object> parent = Host()->Parent();
    if (!badge || !badge->Host()->IsActive() || !parent) return;
    const Vector3 at = _localPosition();
    const float badgeX = parent->ToLocal(badge->_position()).x;
    const float side = (at.x < badgeX) == (place % 2 == 0) ? -1 : 1;
    const Vector2 size = labelDamage ? labelDamage->TextSize() * Host()->LocalScale().x : Vector2(0);
    const float freeX = badgeX + side * (badge->Area().width + size.x) / 2;
    const float x = side > 0 ? std::max(at.x, freeX) : std::min(at.x, freeX), y = at.y + float(place / 2) * size.y;
    _localPosition({Lerp(at.x, x, progress), Lerp(at.y, y, progress), at.z});
}

// The number flies in world space, so that it stays at its target while the view turns.
Routine UIDamageNumberItem::CoFly(Vector3 at, int32_t weaponId, int32_t direction) {
    const ScopeExit notifyStop([this] {
        if (onStop) onStop(*this);
    });
    Vector3 velocity = addForce;
    _position(Pos3DToPos2D(at));
    const bool isTwinBow = weaponId == int32_t(CommonDefine::eWeaponType::TWINBOW);
    if (isTwinBow ? direction == 1 : _position().x < 0) velocity.x = -velocity.x;
    for (float time = 0; time < 1;) {
        co_await NextFrame();
        const float delta = WorldClock().delta;
        time += delta * addTime;
        velocity -= gravity * delta;
        // Near the camera, the number moves less. Otherwise it would leave the screen at once.
        constexpr float FULL_SPEED_DISTANCE = 150;
        const Ref<Object> camera = CameraManager::Instance().CamTrans();
        const float cameraDistance = camera ? distance(at, camera->Position()) : FULL_SPEED_DISTANCE;
        at += velocity * std::min(cameraDistance / FULL_SPEED_DISTANCE, 1.0f) * delta;
        _position(Pos3DToPos2D(at));
        float scale = 1 + (GROWN_SCALE - 1) * time / scaleTime;
        if (time >= scaleTime) {
            const float progress = std::clamp((time - scaleTime) / (1 - scaleTime), 0.f, 1.f);
            scale = GROWN_SCALE + (SHRUNK_SCALE - GROWN_SCALE) * progress;
            SetAlpha(m_colorIndex, progress);
        }
        Host()->SetLocalScale(Vector3(scale));
        AvoidBadge(std::min(time / scaleTime, 1.f));
    }
}
