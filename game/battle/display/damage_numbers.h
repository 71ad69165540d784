// Damage numbers that fly up from the local player's hits.
#pragma once
#include <functional>
#include <vector>

#include "core/maths.h"
#include "game/foundation/mono_behaviour_object.h"
#include "ui/label.h"
#include "ui/sprite.h"

struct CNumberColor {
    Color FontColor, OutlineColor;
    Curve FontAlpha, OutlineAlpha;  // opacity over time, from the moment when the number stops growing
    FIELDS(FontColor, OutlineColor, FontAlpha, OutlineAlpha)
};

class UIDamageNumberItem : public MonoBehaviourObject {
public:
    Maybe<Label> labelDamage;
    Maybe<Sprite> spriteSoulIcon;
    Vector3 gravity{0, 0, 0}, addForce{0, 0, 0};  // acceleration downwards, start velocity; world units
    float scaleTime = 0.3f, addTime = 1;  // progress (0 to 1) at which the number stops growing; progress per second
    std::vector<CNumberColor> m_numberColors;  // invincible, shield, vehicle, rider
    FIELDS(labelDamage, spriteSoulIcon, gravity, addForce, scaleTime, addTime, m_numberColors)

    std::function<void(UIDamageNumberItem&)> onStop;
    void Play(Vector3 worldPos, int32_t weaponId, int32_t damage, int32_t hitPart, bool isInvincible,
              int32_t direction);
    void SetColor(int index);
    void SetAlpha(int index, float progress);
    static Vector3 Pos3DToPos2D(Vector3 worldPos);

private:
    Routine CoFly(Vector3 at, int32_t weaponId, int32_t direction);
    int m_colorIndex = 0;
};

class UIDamageNumberManager : public MonoBehaviourObject {
public:
    Ref<Object> originalObject;
    FIELDS(originalObject)
    // `direction`: 1 or 2 for a twin bow, whose two numbers fly to different sides; ignored for other weapons.
    void Add(Vector3 worldPos, int32_t weaponId, int32_t damage, int32_t hitPart, bool isInvincible, int32_t direction);
    void Stop(UIDamageNumberItem& item);
    size_t Count() const { return m_itemList.size(); }

protected:
    void OnWake() override;

private:
    std::vector<Ref<UIDamageNumberItem>> m_itemList;  // numbers in flight, the oldest first
};
