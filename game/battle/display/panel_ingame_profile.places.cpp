// Where the badges float: over the heads, and at the screen's edge for those who are elsewhere.
#include <algorithm>
#include <cmath>
#include <optional>
#include <span>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_intro.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/screens/prefab_manager.h"
#include "world/world.h"

static constexpr float ABOVE_HEAD = 0.08f, SCREEN_MARGIN = 0.95f, FAR_OUT = 1.25f;
static constexpr float HALF_WIDTH = 58, HALF_HEIGHT = 23;    // of a badge
static constexpr float MARK_HEIGHT = 40, GAUGE_HEIGHT = 24;  // of what stands on it, and hangs below it
static constexpr float ABEAM = 1e-3f;  // who is exactly beside the lens has no place on the screen
static constexpr float REACH = 100;    // of a vehicle, from its rider's head
static constexpr float GAP = 5, STAY = 90, SLIDE_SPEED = 8;

static bool Overlap(const Rect& a, const Rect& b) {
    return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}

// Up or down, to the nearest free place. None: there is none.
static std::optional<float> FreeHeight(const Rect& wanted, std::span<const Rect> taken, float bottom, float top) {
    const auto isFree = [&](float y) {
        const Rect there{wanted.x, y, wanted.width, wanted.height};
        return bottom <= y && y <= top &&
               std::ranges::none_of(taken, [&](const Rect& one) { return Overlap(one, there); });
    };
    if (isFree(wanted.y)) return wanted.y;  // as in most frames
    std::vector<float> heights;
    for (const Rect& one : taken)
        heights.insert(heights.end(), {one.y - wanted.height - GAP, one.y + one.height + GAP});
    std::ranges::sort(heights, {}, [&](float y) { return std::abs(y - wanted.y); });
    const auto free = std::ranges::find_if(heights, isFree);
    return free == heights.end() ? std::nullopt : std::optional(*free);
}

// Above those whose riders stand before or behind him. Returns the room that it will take.
static Rect Rise(UIIngameProfile& badge, std::span<const Rect> floating, float top) {
    const Vector3 at = badge._localPosition();
    Rect area = badge.Area();
    const float own = area.y;
    area.y = FreeHeight(area, floating, own, top).value_or(own);
    badge.Lift = Lerp(badge.Lift, area.y - own, std::min(WorldClock().delta * SLIDE_SPEED, 1.f));
    badge._localPosition({at.x, at.y + badge.Lift, at.z});
    return area;
}

void PanelIngameProfile::PlaceProfiles() {
    const Ref<NetworkPlayer> own = BattleView::Own();
    Show(thumbs, own && !own->IsDeath);
    std::vector<Rect> taken;
    for (const Ref<Widget>& corner : corners)
        if (corner && corner->Host()->IsActive()) taken.push_back(AreaOf(*corner));
    if (const Ref<GameManager> battle = BattleView::Battle()) {  // the arrows towards enemies, the hint at a button
        const Ref<PanelIngame> display = battle->PanelIngameUI();
        std::vector<Ref<Object>> others = display->aim.m_objEnemyIndicator;
        for (const BtnEquip& button : display->buttons.m_buttons)
            if (button.root) others.push_back(button.root->Find("hintRoom"));
        for (const Ref<Object>& one : others)
            if (const Ref<Widget> shape = one && one->IsActive() ? one->Get<Widget>() : Ref<Widget>())
                taken.push_back(AreaOf(*shape));
    }
    if (const Ref<PanelIngameIntro> intro = PrefabManager::Shown<PanelIngameIntro>())  // its lists of who loads
        for (const auto* rows : {&intro->BlueTeams, &intro->RedTeams})
            for (const Ref<Object>& row : *rows)
                if (const Ref<Widget> shape = row && row->IsActive() ? row->Below<Widget>() : Ref<Widget>())
                    taken.push_back(AreaOf(*shape));
    const size_t cornerCount = taken.size();
    std::vector<Ref<UIIngameProfile>> held;
    std::vector<Rect> floating;
    const float top = Top();
    for (const Profiles* profiles : {&m_teamProfileList, &m_enemyProfileList})
        for (const Ref<UIIngameProfile>& badge : *profiles) {
            if (!badge || !badge->Host()->IsActive()) continue;
            if (SetTargetPosition(*badge, profiles == &m_enemyProfileList)) {
                held.push_back(badge);
            } else {
                badge->EdgeHeight.reset();
                floating.push_back(Rise(*badge, floating, top));
            }
        }
    for (const Ref<UIIngameProfile>& badge : held) GiveWay(*badge, taken, cornerCount, floating);
}

Ref<UIIngameProfile> PanelIngameProfile::GetNear(Vector3 place) const {
    Ref<UIIngameProfile> nearest;
    float least = REACH;
    for (const Ref<UIIngameProfile>& badge : m_enemyProfileList) {
        if (!badge || !badge->Target()) continue;
        const float gap = distance(badge->Target()->Position(), place);
        if (gap > least) continue;
        least = gap;
        nearest = badge;
    }
    return nearest;
}

// Over the head; held at the edge of the screen on the side where he is.
bool PanelIngameProfile::SetTargetPosition(UIIngameProfile& badge, bool isEnemy) {
    const CameraManager& lens = CameraManager::Instance();
    const Ref<Object> eye = lens.CamTrans(), head = badge.Target();
    if (!eye || !head) return false;
    const Vector3 target = head->Position(), from = eye->Position(), forward = eye->Forward();
    const Vector3 direction = Normalized({target.x - from.x, 0, target.z - from.z});
    const bool isForward = dot(Normalized({forward.x, 0, forward.z}), direction) > ABEAM;
    const Vector3 screen = lens.WorldToScreenPos(target);
    const Vector3 above{screen.x, screen.y + ABOVE_HEAD, 0};
    const bool isOut = lens.IsOutScreen(above, FAR_OUT, FAR_OUT);
    if (isEnemy) badge.ActiveOutLine(isOut);
    Vector3 place = above;
    if (!isForward || isOut) {
        const float angle = std::atan2(dot(Vector3{0, 1, 0}, cross(forward, direction)), dot(forward, direction));
        place = {2 * std::sin(angle), 2 * std::cos(angle), 0};
    }
    badge._position(lens.LockInScreen(place, SCREEN_MARGIN, SCREEN_MARGIN));
    const Vector3 at = badge._localPosition();
    badge._localPosition({std::clamp(at.x, -Side(), Side()), at.y, at.z});
    return !isForward || lens.IsOutScreen(place, SCREEN_MARGIN, SCREEN_MARGIN);
}

// -- at the edge

// So far from the middle a whole name is still on the screen.
float PanelIngameProfile::Side() const {
    return Host()->ToLocal(CameraManager::Instance().LockInScreen({9, 0, 0}, 1, 1)).x - HALF_WIDTH - GAP;
}

float PanelIngameProfile::Top() const {
    return Host()->ToLocal(CameraManager::Instance().LockInScreen({0, 9, 0}, SCREEN_MARGIN, SCREEN_MARGIN)).y -
           HALF_HEIGHT;
}

Rect PanelIngameProfile::AreaOf(const Widget& corner) const {
    const auto points = corner.Corners();
    const Vector3 from = Host()->ToLocal(points[0]), to = Host()->ToLocal(points[2]);
    return {std::min(from.x, to.x), std::min(from.y, to.y), std::abs(to.x - from.x), std::abs(to.y - from.y)};
}

// At a side it stays where it is while that still tells the direction. Where many meet, they may cover first those that
// float, then each other, but never the corners.
void PanelIngameProfile::GiveWay(UIIngameProfile& badge, std::vector<Rect>& taken, size_t cornerCount,
                                 const std::vector<Rect>& floating) {
    const auto edge = [&](Vector3 beyond) {
        return Host()->ToLocal(CameraManager::Instance().LockInScreen(beyond, SCREEN_MARGIN, SCREEN_MARGIN));
    };
    const float side = std::min(Side(), edge({9, 0, 0}).x), bottom = edge({0, -9, 0}).y - HALF_HEIGHT, top = Top();
    const auto inCorners = std::span(taken).first(cornerCount);
    Vector3 at = badge._localPosition();
    Rect area = badge.Area();
    const float left = area.x - at.x, below = at.y - area.y;
    if (std::ranges::any_of(inCorners, [&](const Rect& one) { return Overlap(one, area); }))
        at.x = at.x < 0 ? -side : side;  // what lies below or above is no place for names
    area.x = at.x + left;

    const bool isAtSide = std::abs(at.x) >= side - 1;
    const float before = isAtSide ? badge.EdgeHeight.value_or(at.y) : at.y;
    badge.EdgeHeight = Lerp(before, std::clamp(before, at.y - STAY, at.y + STAY), WorldClock().delta * SLIDE_SPEED);
    area.y = *badge.EdgeHeight - below;

    std::vector<Rect> all = taken;
    all.insert(all.end(), floating.begin(), floating.end());
    std::optional<float> free = FreeHeight(area, all, bottom, top);
    if (!free) free = FreeHeight(area, taken, bottom, top);
    if (!free) free = FreeHeight(area, inCorners, bottom, top);
    area.y = free.value_or(area.y);
    taken.push_back(area);
    badge._localPosition({at.x, area.y + below, at.z});
}

Rect UIIngameProfile::Area() const {
    const auto room = [](const Ref<Object>& mark, float height) { return mark && mark->IsActiveSelf() ? height : 0; };
    const Vector3 at = _localPosition();
    const float up = HALF_HEIGHT + room(stateEscape, MARK_HEIGHT),
                down = HALF_HEIGHT + room(objHelpTeamGauge, GAUGE_HEIGHT);
    return {at.x - HALF_WIDTH, at.y - down, 2 * HALF_WIDTH, up + down};
}
