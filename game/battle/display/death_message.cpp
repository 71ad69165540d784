/*
 * Adds a line per death, stacks the lines and removes each when its coroutine has faded it in,
 * held it and faded it out. The end reaches the list through onStop, which is set before Play
 * starts the coroutine.
 */
#include "game/battle/display/death_message.h"

#include "core/text.h"
#include "game/battle/display/battle_view.h"
#include "game/foundation/for_a_while.h"
#include "game/kit/rows.h"
#include "ui/texts.h"
#include "world/world.h"

COMPONENT(UIDeathMessage, MonoBehaviourObject)
COMPONENT(UIDeathMessageItem, MonoBehaviourObject)

static constexpr float LINE_HEIGHT = 30, SHOWN_SECONDS = 3, FADE_SPEED = 2;

void UIDeathMessage::OnWake() { Show(originalObject, false); }

std::string UIDeathMessage::GetName(int64_t pid) const { return BattleView::NameOf(pid); }

void UIDeathMessage::Add(int64_t pid) {
    const std::string name = GetName(pid);
    if (name.empty()) return;
    const Ref<UIDeathMessageItem> line = AddRow<UIDeathMessageItem>(originalObject, Host());
    if (!line) return;
    line->onStop = [this](UIDeathMessageItem& ended) { Stop(ended); };
    line->Play(name);
    m_itemList.push_back(line);
    // The newest line sits at 0 and older ones 30 apart: three lines get -60, -30 and 0. When the
    // oldest leaves, the rest already fit, so Stop moves nothing.
    for (size_t i = 0; i < m_itemList.size(); ++i)
        m_itemList[i]->_localPosition({0, -LINE_HEIGHT * float(m_itemList.size() - 1 - i), 0});
}

void UIDeathMessage::Stop(UIDeathMessageItem& line) {
    if (std::erase(m_itemList, Ref<UIDeathMessageItem>(&line)) > 0) line.Host()->Destroy();
}

void UIDeathMessageItem::Play(const std::string& name) {
    if (!labelMessage) return;
    std::string text = Texts::Translate("IngameDeathMessage", EscapeText(name));
    if (text.empty()) text = Format("[0000ff]{0}[-]님이 사망하였습니다.", EscapeText(name));  // no translation
    labelMessage->SetText(text);
    // Invisible until the first step of the fade, which comes a frame later.
    labelMessage->SetAlpha(0);
    Restart("CoPlay", CoPlay());
}

Routine UIDeathMessageItem::CoPlay() {
    const ScopeExit notifyStop([this] {
        if (onStop) onStop(*this);
    });
    co_await CoFade(0, 1);
    co_await Seconds(SHOWN_SECONDS);
    co_await CoFade(1, 0);
}

Routine UIDeathMessageItem::CoFade(float from, float to) {
    for (float progress = 0; progress < 1;) {
        co_await NextFrame();
        // Each fade takes half a second; the clamp makes it end exactly on `to`.
        progress = std::min(progress + FADE_SPEED * WorldClock().delta, 1.f);
        labelMessage->SetAlpha(from + (to - from) * progress);
    }
}
