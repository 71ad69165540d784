// Places the badges: over the players' heads, or at the screen's edge for players who are off the screen.
#include <algorithm>
#include <cmath>
#include <optional>
#include <span>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_intro.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/display/ui_kill_cam_info.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/screens/prefab_manager.h"
#include "world/world.h"

static constexpr float HEIGHT_ABOVE_HEAD = 0.08f, SCREEN_EDGE = 0.95f, OUTER_EDGE = 1.25f;
static constexpr float HALF_WIDTH = 58, HALF_HEIGHT = 23;    // half the size of a badge
static constexpr float MARK_HEIGHT = 40, GAUGE_HEIGHT = 24;  // mark above the badge, gauge below it
static constexpr float SHIELD_OVERHANG = 24;                 // the shield's icon hangs out on the left
static constexpr float MIN_FORWARD = 1e-3f;                  // a player exactly beside the camera counts as behind it
static constexpr float MAX_HEAD_DISTANCE = 100;  // NearestEnemyBadge ignores enemies whose heads are farther away
static constexpr float BADGE_GAP = 5, MAX_Y_DRIFT = 90, SLIDE_SPEED = 8;

static bool Overlap(const Rect& a, const Rect& b) {
    return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}

// Looks for a free height near `area`. Returns nothing if it finds none.
static std::optional<float> FindFreeY(const Rect& area, std::span<const Rect> occupiedAreas, float bottom, float top) {
    const auto isFree = [&](float y) {
        const Rect movedArea{area.x, y, area.width, area.height};
        return bottom <= y && y <= top &&
               std::ranges::none_of(occupiedAreas, [&](const Rect& rect) { return Overlap(rect, movedArea); });
    };
    if (isFree(area.y)) return area.y;  // as in most frames
    std::vector<float> candidateYs;
    for (const Rect& rect : occupiedAreas)
        candidateYs.insert(candidateYs.end(), {rect.y - area.height - BADGE_GAP, rect.y + rect.height + BADGE_GAP});
    std::ranges::sort(candidateYs, {}, [&](float y) { return std::abs(y - area.y); });
    const auto freeY = std::ranges::find_if(candidateYs, isFree);
    return freeY == candidateYs.end() ? std::nullopt : std::optional(*freeY);
}

// Lowers a badge to `top` if it is higher. Then moves it off the other badges: downwards if it was lowered, otherwise
// upwards. Returns its final area.
static Rect LiftBadge(UIIngameProfile& badge, std::span<const Rect> floatingAreas, float top) {
    const Vector3 at = badge._localPosition();
    Rect area = badge.Area();
    const float originalY = area.y, loweredY = std::min(originalY, top);
    const float bottom = originalY > top ? top - 2 * (area.height + BADGE_GAP) : originalY;
    area.y = FindFreeY({area.x, loweredY, area.width, area.height}, floatingAreas, bottom, top).value_or(loweredY);
    badge.Lift = Lerp(badge.Lift, area.y - loweredY, std::min(WorldClock().delta * SLIDE_SPEED, 1.f));
    badge._localPosition({at.x, at.y + loweredY - originalY + badge.Lift, at.z});
    return area;
}

void PanelIngameProfile::PlaceBadges() {
    const Ref<NetworkPlayer> localPlayer = BattleView::LocalPlayer();
    Show(thumbs, localPlayer && !localPlayer->IsDeath);
    std::vector<Rect> occupiedAreas;
    for (const Ref<Widget>& widget : corners)
        if (widget && widget->Host()->IsActive()) occupiedAreas.push_back(AreaOf(*widget));
    const Ref<GameManager> battle = BattleView::Battle();
    if (battle) {  // adds enemy arrows and button hints
        const Ref<PanelIngame> display = battle->PanelIngameUI();
        std::vector<Ref<Object>> otherWidgets = display->aim.m_objEnemyIndicator;
        for (const BtnEquip& button : display->buttons.m_buttons)
            if (button.root) otherWidgets.push_back(button.root->Find("hintRoom"));
        for (const Ref<Object>& object : otherWidgets)
            if (const Ref<Widget> widget = object && object->IsActive() ? object->Get<Widget>() : Ref<Widget>())
                occupiedAreas.push_back(AreaOf(*widget));
    }
    if (const Ref<PanelIngameIntro> intro = PrefabManager::Shown<PanelIngameIntro>())  // adds the loading list
        for (const auto* rows : {&intro->BlueTeams, &intro->RedTeams})
            for (const Ref<Object>& row : *rows)
                if (const Ref<Widget> widget = row && row->IsActive() ? row->Below<Widget>() : Ref<Widget>())
                    occupiedAreas.push_back(AreaOf(*widget));
    if (const Ref<PanelIngameNotify> notices = PanelIngameNotify::Instance_noneCreate())
        if (notices->killCamInfo && notices->killCamInfo->Host()->IsActive())
            occupiedAreas.push_back(AreaOf(*notices->killCamInfo->Host()->Below<Widget>()));
    const size_t widgetCount = occupiedAreas.size();
    std::vector<Ref<UIIngameProfile>> edgeBadges;
    std::vector<Rect> floatingAreas;
    // Near players' names would be hidden behind the score, or behind a widget in an upper corner.
    const float scoreTop = scoreArea ? AreaOf(*scoreArea).y - BADGE_GAP - 2 * HALF_HEIGHT : MaxBadgeY();
    const auto topFor = [&](const Rect& area) {
        float top = scoreTop;
        for (const Ref<Widget>& widget : corners) {
            const Rect corner = widget && widget->Host()->IsActive() ? AreaOf(*widget) : Rect{};
            if (corner.y + corner.height > scoreTop && area.x < corner.x + corner.width &&
                corner.x < area.x + area.width)
                top = std::min(top, corner.y - BADGE_GAP - 2 * HALF_HEIGHT);
        }
        return top;
    };
    const Ref<Object> boxMarker = battle ? battle->PanelIngameUI()->buffs.m_objNotiSupplyBox : Ref<Object>();
    if (boxMarker && boxMarker->IsActive()) floatingAreas.push_back(AreaOf(*boxMarker->Get<Widget>()));
    for (const Profiles* profiles : {&m_teamProfileList, &m_enemyProfileList})
        for (const Ref<UIIngameProfile>& badge : *profiles) {
            if (!badge || !badge->Host()->IsActive()) continue;
            if (SetTargetPosition(*badge, profiles == &m_enemyProfileList)) {
                edgeBadges.push_back(badge);
            } else {
                badge->EdgeY.reset();
                floatingAreas.push_back(badge->Target() ? LiftBadge(*badge, floatingAreas, topFor(badge->Area()))
                                                        : badge->Area());
            }
        }
    for (const Ref<UIIngameProfile>& badge : edgeBadges) PlaceAtEdge(*badge, occupiedAreas, widgetCount, floatingAreas);
}

Ref<UIIngameProfile> PanelIngameProfile::NearestEnemyBadge(Vector3 position) const {
    Ref<UIIngameProfile> nearestBadge;
    float leastDistance = MAX_HEAD_DISTANCE;
    for (const Ref<UIIngameProfile>& badge : m_enemyProfileList) {
        if (!badge || !badge->Target()) continue;
        const float badgeDistance = distance(badge->Target()->Position(), position);
        if (badgeDistance > leastDistance) continue;
        leastDistance = badgeDistance;
        nearestBadge = badge;
    }
    return nearestBadge;
}

// Places the badge over the player's head, or at the edge of the screen on the player's side.
bool PanelIngameProfile::SetTargetPosition(UIIngameProfile& badge, bool isEnemy) {
    const CameraManager& camera = CameraManager::Instance();
    const Ref<Object> viewer = camera.CamTrans(), head = badge.Target();
    if (!viewer || !head) return false;
    const Vector3 target = head->Position(), from = viewer->Position(), forward = viewer->Forward();
    const Vector3 direction = Normalized({target.x - from.x, 0, target.z - from.z});
    const bool isInFront = dot(Normalized({forward.x, 0, forward.z}), direction) > MIN_FORWARD;
    const Vector3 screenPos = camera.WorldToScreenPos(target);
    const Vector3 placeAboveHead{screenPos.x, screenPos.y + HEIGHT_ABOVE_HEAD, 0};
    const bool isOffScreen = camera.IsOutScreen(placeAboveHead, OUTER_EDGE, OUTER_EDGE);
    if (isEnemy) badge.ActiveOutLine(isOffScreen);
    Vector3 badgePosition = placeAboveHead;
    if (!isInFront || isOffScreen) {
        const float angle = std::atan2(dot(Vector3{0, 1, 0}, cross(forward, direction)), dot(forward, direction));
        badgePosition = {2 * std::sin(angle), 2 * std::cos(angle), 0};
    }
    badge._position(camera.LockInScreen(badgePosition, SCREEN_EDGE, SCREEN_EDGE));
    const Vector3 at = badge._localPosition();
    badge._localPosition({std::clamp(at.x, SHIELD_OVERHANG - MaxBadgeX(), MaxBadgeX()), at.y, at.z});
    const Vector3 placeBelowTop{badgePosition.x, std::min(badgePosition.y, 0.f), 0};  // near heads are above the screen
    return !isInFront || camera.IsOutScreen(placeBelowTop, SCREEN_EDGE, SCREEN_EDGE);
}

// -- badges at the screen's edge

// Greatest distance to the right of the center at which a whole name is still on the screen.
float PanelIngameProfile::MaxBadgeX() const {
    return Host()->ToLocal(CameraManager::Instance().LockInScreen({9, 0, 0}, 1, 1)).x - HALF_WIDTH - BADGE_GAP;
}

float PanelIngameProfile::MaxBadgeY() const {
    return Host()->ToLocal(CameraManager::Instance().LockInScreen({0, 9, 0}, SCREEN_EDGE, SCREEN_EDGE)).y - HALF_HEIGHT;
}

Rect PanelIngameProfile::AreaOf(const Widget& widget) const {
    const auto points = widget.Corners();
    const Vector3 from = Host()->ToLocal(points[0]), to = Host()->ToLocal(points[2]);
    return {std::min(from.x, to.x), std::min(from.y, to.y), std::abs(to.x - from.x), std::abs(to.y - from.y)};
}

// Moves a badge at the screen's edge to a free height. If there is none, it covers other badges rather than other
// widgets. At the left and right edge, it may stay up to MAX_Y_DRIFT from the player's height, so that it moves less.
void PanelIngameProfile::PlaceAtEdge(UIIngameProfile& badge, std::vector<Rect>& occupiedAreas, size_t widgetCount,
                                     const std::vector<Rect>& floatingAreas) {
    const auto clampToScreen = [&](Vector3 point) {
        return Host()->ToLocal(CameraManager::Instance().LockInScreen(point, SCREEN_EDGE, SCREEN_EDGE));
    };
    const float maxX = std::min(MaxBadgeX(), clampToScreen({9, 0, 0}).x), minX = SHIELD_OVERHANG - maxX,
                bottom = clampToScreen({0, -9, 0}).y - HALF_HEIGHT, top = MaxBadgeY();
    const auto fixedAreas = std::span(occupiedAreas).first(widgetCount);
    Vector3 at = badge._localPosition();
    Rect area = badge.Area();
    const float leftOffset = area.x - at.x, bottomOffset = at.y - area.y;
    if (std::ranges::any_of(fixedAreas, [&](const Rect& rect) { return Overlap(rect, area); }))
        at.x = at.x < 0 ? minX : maxX;  // moves the badge to the side
    area.x = at.x + leftOffset;

    const bool isAtSide = at.x <= minX + 1 || at.x >= maxX - 1;
    const float previousY = isAtSide ? badge.EdgeY.value_or(at.y) : at.y;
    badge.EdgeY = Lerp(previousY, std::clamp(previousY, at.y - MAX_Y_DRIFT, at.y + MAX_Y_DRIFT),
                       WorldClock().delta * SLIDE_SPEED);
    area.y = *badge.EdgeY - bottomOffset;

    std::vector<Rect> allAreas = occupiedAreas;
    allAreas.insert(allAreas.end(), floatingAreas.begin(), floatingAreas.end());
    std::optional<float> freeY = FindFreeY(area, allAreas, bottom, top);
    if (!freeY) freeY = FindFreeY(area, occupiedAreas, bottom, top);
    if (!freeY) freeY = FindFreeY(area, fixedAreas, bottom, top);
    area.y = freeY.value_or(area.y);
    occupiedAreas.push_back(area);
    badge._localPosition({at.x, area.y + bottomOffset, at.z});
}

Rect UIIngameProfile::Area() const {
    const auto heightIfShown = [](const Ref<Object>& mark, float height) {
        return mark && mark->IsActiveSelf() ? height : 0;
    };
    const Vector3 at = _localPosition();
    const float heightAbove = HALF_HEIGHT + heightIfShown(stateEscape, MARK_HEIGHT),
                heightBelow = HALF_HEIGHT + heightIfShown(objHelpTeamGauge, GAUGE_HEIGHT);
    return {at.x - HALF_WIDTH, at.y - heightBelow, 2 * HALF_WIDTH, heightAbove + heightBelow};
}
