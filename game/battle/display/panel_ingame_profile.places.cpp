// Places the badges: over the players' heads, or at the screen's edge for players who are off the screen.
#include <cmath>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"

static constexpr float HEIGHT_ABOVE_HEAD = 0.08f, SCREEN_EDGE = 0.95f, OUTER_EDGE = 1.25f;
static constexpr float RECEDE_DISTANCE = 0.2f;  // beyond the edge, over which badges shrink; interface units
static constexpr float MIN_FORWARD = 1e-3f;     // a player exactly beside the camera counts as behind it

void PanelIngameProfile::PlaceBadges() {
    for (const Profiles* profiles : {&m_teamProfileList, &m_enemyProfileList})
        for (const Ref<UIIngameProfile>& badge : *profiles)
            if (badge && badge->Host()->IsActive()) SetTargetPosition(*badge, profiles == &m_enemyProfileList);
}

void PanelIngameProfile::SetTargetPosition(UIIngameProfile& badge, bool isEnemy) {
    const CameraManager& camera = CameraManager::Instance();
    const Ref<Object> viewer = camera.CamTrans(), head = badge.Target();
    if (!viewer || !head) return;
    const Vector3 target = head->Position(), from = viewer->Position(), forward = viewer->Forward();
    const Vector3 direction = Normalized({target.x - from.x, 0, target.z - from.z});
    const bool isInFront = dot(Normalized({forward.x, 0, forward.z}), direction) > MIN_FORWARD;
    const Vector3 headOnScreen = camera.WorldToScreenPos(target);
    Vector3 at{headOnScreen.x, headOnScreen.y + HEIGHT_ABOVE_HEAD, 0};
    const bool isOffScreen = camera.IsOutScreen(at, OUTER_EDGE, OUTER_EDGE);
    if (isEnemy) badge.ActiveOutLine(isOffScreen);
    if (!isInFront || isOffScreen) {
        const float angle = std::atan2(dot(Vector3{0, 1, 0}, cross(forward, direction)), dot(forward, direction));
        at = {2 * std::sin(angle), 2 * std::cos(angle), 0};
    }
    const Vector3 place = camera.LockInScreen(at, SCREEN_EDGE, SCREEN_EDGE);
    badge._position(place);
    badge.Recede(isInFront && !isOffScreen ? std::abs(at.x - place.x) / RECEDE_DISTANCE : 1);
}
