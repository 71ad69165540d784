/*
 * Fades and scales arena pages by their distance from the middle of a scrolling layer, and plays
 * one clip forwards to unlock a page or backwards to lock it. The background and the equipment
 * item just show what they are given.
 */
#include "game/lobby/equipment/ui_arena_item.h"

#include <algorithm>
#include <cmath>

#include "core/asset.h"
#include "core/text.h"
#include "render/render.h"

COMPONENT(UIArenaItem, MonoBehaviourObject)
COMPONENT(UIArenaBG, Component)
COMPONENT(UIArenaEquipItem, Component)

static constexpr char UNLOCK[] = "ArenaUnlock";
static constexpr float CALLBACK_DELAY = 0.3f;  // seconds from the end of the clip to the callback

// -- a page

void UIArenaItem::Play(Ref<DrawLayer> panel, float centerOffset) {
    m_panel = panel;
    m_centerOffset = centerOffset;
}

void UIArenaItem::Refresh() { Show(unlockAnimation, false); }

void UIArenaItem::Highlight(float visibility) {
    if (widget) widget->SetAlpha(Lerp(0.5f, 1, visibility));
    Host()->SetLocalScale(Lerp(Vector3(0.8f, 0.8f, 1), Vector3(1), visibility));
}

void UIArenaItem::OnFrame() {
    // With a centre at 400 and the layer at 300, visibility is 1 - 100/400 = 0.75, which gives
    // alpha 0.875 and scale 0.95. A centre of 0 would divide by zero, so such a page keeps its
    // full highlight.
    if (m_panel && m_centerOffset != 0) Highlight(1 - std::abs((m_centerOffset - m_panel->offset.x) / m_centerOffset));
}

void UIArenaItem::PlayUnlock(std::function<void()> then) { Restart("PlayEffect", PlayEffect(true, std::move(then))); }
void UIArenaItem::PlayLock(std::function<void()> then) { Restart("PlayEffect", PlayEffect(false, std::move(then))); }

Routine UIArenaItem::PlayEffect(bool isUnlocking, std::function<void()> then) {
    Show(unlockAnimation);
    // Without a player or clip the wait is skipped, but the delay and the callback still follow.
    if (const Ref<ClipState> state = unlockAnimation ? unlockAnimation->Play(UNLOCK) : Ref<ClipState>()) {
        state->speed = isUnlocking ? 1.f : -1.f;
        // Playing backwards has to start at the end of the clip.
        state->time = isUnlocking ? 0 : state->Length();
        while (state && state->IsPlaying()) co_await NextFrame();
    }
    co_await Seconds(CALLBACK_DELAY);
    // After locking, the object stays visible, since it now shows the start of the clip.
    if (isUnlocking) Show(unlockAnimation, false);
    if (then) then();
}

// -- background and items

void UIArenaBG::Init(int32_t id, const std::string& bgName, int index) {
    m_id = id;
    m_index = index;
    if (texture) texture->SetTexture(FindAsset(TypeOf<Texture>(), Format("Texture/MainBG_{0}", bgName)).As<Texture>());
}

void UIArenaEquipItem::Play(const std::string& equipName) {
    Show(notOpened, equipName.empty());
    Show(spriteEquipment, !equipName.empty());
    if (spriteEquipment && !equipName.empty()) spriteEquipment->SetSprite(equipName);
}
