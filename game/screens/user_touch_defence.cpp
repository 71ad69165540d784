/*
 * Switches the parts of an overlay and animates the text on its dark background.
 * SetBlackBack(true) starts with three dots; OnFrame then changes the text about every half
 * second, to no dots, one, two, three and none again.
 */
#include "game/screens/user_touch_defence.h"

#include "game/foundation/time_helper.h"

COMPONENT(UserTouchDefence, Component)

static constexpr const char* LOADING = "Loading";  // the same in all languages

void UserTouchDefence::Init() {
    m_CommaCount = 3;
    m_StartTime = 0;
    SetCollider(false);
    SetBlackBack(false);
}

void UserTouchDefence::SetCollider(bool on) { Show(m_goCollider, on); }
void UserTouchDefence::EnableLoading(bool on) { Show(m_goLoading, on); }

void UserTouchDefence::SetBlackBack(bool bSW) {
    Show(m_goBlackBack, bSW);
    m_isVisible = bSW;
    m_StartTime = 0;
    // Leaving m_StartTime at 0 keeps OnFrame away from ShowText, which uses Label unchecked.
    if (!bSW || !Label) return;
    m_CommaCount = 3;
    ShowText(std::string(LOADING) + "...");
}

void UserTouchDefence::ShowText(std::string text) {
    m_CurrLabel = std::move(text);
    Label->SetText(m_CurrLabel);
    m_StartTime = TimeHelper::time();
}

void UserTouchDefence::OnFrame() {
    if (m_StartTime <= 0 || TimeHelper::DurationTime(m_StartTime) <= 0.5) return;
    if (++m_CommaCount < 4) return ShowText(m_CurrLabel + ".");
    m_CommaCount = 0;
    ShowText(LOADING);
}
