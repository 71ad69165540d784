/*
 * Shows the aiming aids of the current weapon and marks players on the screen. The closing of the
 * crosshair and the mark over the local player are named routines on the panel, so starting one
 * again replaces the one that is running. The enemy arrows keep no state: StepEnemyArrow works
 * them out afresh in each frame from the camera's view.
 */
#include "game/battle/display/crosshair.h"

#include <algorithm>

#include "core/text.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/weapons/weapon.h"
#include "ui/layout.h"
#include "world/world.h"

static constexpr int CLOSED_WIDTH = 16;
static constexpr float CLOSING_SECONDS = 0.5f, HEIGHT_ABOVE_HEAD = 0.08f;

void Crosshair::EnableCrossHair(bool on) {
    const Ref<GameManager> battle = BattleView::Battle();
    // The crosshair is not touched here. The scope can be hidden through this call only while
    // HasScope() is still true.
    if (battle && battle->HasScope()) return Show(aim.m_zoomIn, on);
    if (!aim.m_crossHair) return;
    Show(aim.m_crossHair, on);
    if (!on) {
        Show(aim.m_crossHairNoAnimation, false);
        // Otherwise the routine would go on resizing the hidden crosshair.
        return Me().Stop("CoCrossHair");
    }
    const bool scattersShots = battle && battle->m_weapon && battle->m_weapon->ScattersShots();
    // For a weapon that scatters its shots only the first image, the centre, is shown.
    for (size_t i = 0; i < aim.m_crossImageList.size(); ++i) Show(aim.m_crossImageList[i], i == 0 || !scattersShots);
    Me().Restart("CoCrossHair", CoCrossHair());
}

// Also moves the crosshair's arms, which are anchored to its sides.
void Crosshair::SetWidth(const Ref<Sprite>& crosshair, int width) {
    if (!crosshair) return;
    crosshair->SetWidth(width);
    for (const Ref<Anchors>& arm : crosshair->Host()->AllBelow<Anchors>()) arm->Update();
}

Routine Crosshair::CoCrossHair() {
    const double start = WorldClock().now;
    for (float progress = 0; progress < 1; co_await NextFrame()) {
        progress = std::min(float(WorldClock().now - start) / CLOSING_SECONDS, 1.f);
        // With the default widths of 200 and 16, progress is 0.5 after 0.25 seconds and the width
        // 108. The limit of 1 above makes the last step land exactly on crossHairEnd.
        SetWidth(aim.m_crossHair, int(aim.crossHairStart + (aim.crossHairEnd - aim.crossHairStart) * progress));
    }
}

void Crosshair::EnableCrossHairImmediate(bool on) {
    Show(aim.m_crossHair, on);
    if (!on) return;
    for (const Ref<Sprite>& image : aim.m_crossImageList) Show(image);  // the previous weapon may have hidden some
    SetWidth(aim.m_crossHair, CLOSED_WIDTH);
}

void Crosshair::EnableCrossHairNoAnimation(bool on) {
    Show(aim.m_crossHairNoAnimation, on);
    if (on) SetWidth(aim.m_crossHairNoAnimation, CLOSED_WIDTH);
}

void Crosshair::SetCrossHairColor(Color color) {
    for (const Ref<Sprite>& image : aim.m_crossImageList)
        if (image) image->SetTint(color);
}

void Crosshair::PlayRushDistance(bool on, float distance) {
    if (!aim.m_objRushDistance) return;
    Show(aim.m_objRushDistance, on);
    // The cast drops the fraction before the conversion to metres: 1234.7 becomes 12.34 and is
    // shown as 12.3m.
    if (const Ref<Label> label = aim.m_objRushDistance->Get<Label>())
        label->SetText(Format("{0:#,0.0}m", float(int(distance)) * 0.01f));
}

// -- mark over the local player

void Crosshair::ShowMe(bool on, Ref<NetworkPlayer> player) {
    Show(aim.m_Me, on);
    Me().Stop("CoShowMe");
    // CoShowMe uses aim.m_Me unchecked, so it is started only if the mark exists.
    if (on && aim.m_Me) Me().Start("CoShowMe", CoShowMe(player));
}

Routine Crosshair::CoShowMe(Ref<NetworkPlayer> player) {
    // `Character->HeadObject` is the camera for the local player.
    const Ref<Object> head = player && player->Character && player->Character->BipHead
                                 ? player->Character->BipHead->Find("HeadObject")
                                 : Ref<Object>();
    // Without a player or head this ends at once; otherwise it follows the head until ShowMe stops
    // it.
    for (; player && head; co_await NextFrame()) {
        const Vector3 at = CameraManager::Instance().WorldToScreenPos(head->Position());
        aim.m_Me->SetPosition({at.x, at.y + HEIGHT_ABOVE_HEAD, 0});
    }
}

// -- arrows towards enemies

// While no living enemy is visible, shows an arrow towards the enemy nearest to the screen's bottom centre.
void Crosshair::StepEnemyArrow() {
    const Ref<GameManager> battle = BattleView::Battle();
    constexpr size_t LEFT = 0, RIGHT = 1, NONE = 2;
    size_t arrowIndex = NONE;
    // A null entry counts as not dead; having no head, it then hides both arrows in the loop
    // below.
    const auto isDead = [](const Ref<NetworkPlayer>& player) { return player && player->IsDeath; };
    // all_of is true for an empty list, so no arrow is shown without enemies.
    if (battle && !battle->IsFinish() && !std::ranges::all_of(battle->EnemyList, isDead)) {
        float leastDistance = 1000;
        arrowIndex = LEFT;
        for (const Ref<NetworkPlayer>& enemy : battle->EnemyList) {
            if (isDead(enemy)) continue;
            Vector3 at;
            const bool hasHead = enemy && enemy->Character && enemy->Character->HeadObject;
            // An enemy without a head object is treated like a visible one. `at` is filled only
            // when IsSeen is called, which is why this case leaves the loop.
            if (!hasHead || BattleView::IsSeen(enemy->Character->HeadObject->Position(), at)) {
                arrowIndex = NONE;
                break;
            }
            // In viewport units from the point (0.5, 0): an enemy at (-0.2, 0) is 0.7 away and
            // beats one at (1.5, 0.4), about 1.08 away, so the left arrow shows.
            const float distance = length(Vector2(at.x - 0.5f, at.y));
            if (distance > leastDistance) continue;
            leastDistance = distance;
            arrowIndex = at.x < 0.5f ? LEFT : RIGHT;  // also correct for enemies behind the camera
        }
    }
    // NONE equals no index of the two arrows, so both are hidden.
    for (size_t i = 0; i < aim.m_objEnemyIndicator.size(); ++i) Show(aim.m_objEnemyIndicator[i], i == arrowIndex);
}
