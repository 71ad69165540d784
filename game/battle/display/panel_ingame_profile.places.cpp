// Places the badges: over the players' heads, or at the screen's edge for players who are off the screen.
#include <algorithm>
#include <cmath>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"

static constexpr float HEIGHT_ABOVE_HEAD = 0.08f, SCREEN_EDGE = 0.95f, OUTER_EDGE = 1.25f;
static constexpr float RECEDE_DISTANCE = 0.2f;  // beyond the edge, over which badges shrink; interface units
static constexpr float BADGE_WIDTH = 116, BADGE_HEIGHT = 38;  // with a gap; design units
static constexpr float MIN_FORWARD = 1e-3f;                   // a player exactly beside the camera counts as behind it

void PanelIngameProfile::PlaceBadges() {
    for (const Profiles* profiles : {&m_teamProfileList, &m_enemyProfileList})
        for (const Ref<UIIngameProfile>& badge : *profiles)
            if (badge && badge->Host()->IsActive()) SetTargetPosition(*badge, profiles == &m_enemyProfileList);
    RaiseCoveredBadges();
}

// If two badges overlap, the upper one moves up, and they keep this order until they are apart. At the screen's top,
// the lower one moves down instead. Badges of players beside the view always make room for those in it.
void PanelIngameProfile::RaiseCoveredBadges() {
    struct Place {
        UIIngameProfile* badge;
        Vector3 at;
        float ownHeight, shownHeight, maxHeight;
        bool isBesideView;

        bool Covers(const Place& other) const {
            return std::abs(at.x - other.at.x) < BADGE_WIDTH && std::abs(at.y - other.at.y) < BADGE_HEIGHT;
        }
    };
    const Vector3 top = CameraManager::Instance().LockInScreen({0, 100, 0}, SCREEN_EDGE, SCREEN_EDGE);
    std::vector<Place> places;
    for (const Profiles* profiles : {&m_teamProfileList, &m_enemyProfileList})
        for (const Ref<UIIngameProfile>& badge : *profiles) {
            if (!badge || !badge->body || !badge->Host()->IsActive()) continue;
            const float scale = badge->Host()->LocalScale().y;
            const Vector3 at = badge->_localPosition();
            places.push_back({.badge = &*badge,
                              .at = at,
                              .ownHeight = at.y,
                              .shownHeight = at.y + badge->body->LocalPosition().y * scale,
                              .maxHeight = badge->Host()->Parent()->ToLocal(top).y,
                              .isBesideView = scale < 1});
        }
    std::ranges::sort(places, {}, [](const Place& place) { return std::pair(place.isBesideView, place.shownHeight); });
    for (auto place = places.begin(); place != places.end(); ++place)
        for (auto lower = places.begin(); lower != place; ++lower)
            if (place->Covers(*lower)) place->at.y = lower->at.y + BADGE_HEIGHT;
    for (auto place = places.rbegin(); place != places.rend(); ++place) {
        place->at.y = std::min(place->at.y, place->maxHeight);
        for (auto upper = places.rbegin(); upper != place; ++upper)
            if (place->Covers(*upper)) place->at.y = upper->at.y - BADGE_HEIGHT;
        place->badge->Raise(place->at.y - place->ownHeight, place->maxHeight - place->ownHeight);
    }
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
