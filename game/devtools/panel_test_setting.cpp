/*
 * Connects the rows of a layout to member functions through a table of names. OnWake looks up each
 * row's name: a known setting gets click handlers and is shown once, an unknown one is disabled.
 * Later clicks go through ListData::OnClockEvent, which looks the name up again and calls the
 * function on the panel.
 */
#include "game/devtools/panel_test_setting.h"

#include <algorithm>

#include "core/log.h"
#include "game/managers/state/account_manager.h"
#include "ui/controls.h"
#include "ui/label.h"

COMPONENT(PanelTestSetting, UIPopupPanel)

namespace {
// The settings that a layout can choose by name for its rows.
struct Setting {
    std::string_view name;
    void (PanelTestSetting::*change)(const Ref<Label>& label, int32_t value, bool isPressed);
};
constexpr Setting SETTINGS[] = {{"AIAttack", &PanelTestSetting::AIAttack}};

const Setting* FindSetting(std::string_view name) {
    const auto found = std::ranges::find(SETTINGS, name, &Setting::name);
    return found == std::end(SETTINGS) ? nullptr : found;
}

void Disable(const PanelTestSetting::ListData& row) {
    Log(ELog::Error, "PanelTestSetting has no setting called \"" + row.FunName + "\"");
    row.Text->SetText("-");
    for (const Ref<Object>& arrowButton : {row.Left, row.Right})
        if (const Ref<Button> button = arrowButton->Get<Button>()) button->SetLook(Button::Look::Disabled);
}
}  // namespace

void PanelTestSetting::OnWake() {
    for (ListData& row : listData) {
        // Must precede the handlers below: they copy the row, and a copy made earlier would have
        // no panel to call.
        row.panel = this;
        if (!FindSetting(row.FunName)) {
            Disable(row);
            continue;
        }
        for (const Ref<Object>& arrowButton : {row.Left, row.Right})
            Clicked(arrowButton).Add({this, [row](Ref<Object> button) { row.OnClockEvent(button); }});
        row.OnClockEvent({});
    }
    Clicked(btnOK).Add({this, [this](Ref<Object>) { SetActive(false); }});
}

void PanelTestSetting::ListData::OnClockEvent(const Ref<Object>& button) const {
    const Setting* setting = FindSetting(FunName);
    if (!setting) return;
    // A right click passes -1 and true, the first display 0 and false. Testing for no button first
    // keeps an empty reference from matching an empty Left.
    const int32_t value = !button ? 0 : button == Left ? 1 : button == Right ? -1 : 0;
    ((*panel).*setting->change)(Text, value, bool(button));
}

void PanelTestSetting::AIAttack(const Ref<Label>& label, int32_t, bool isPressed) {
    bool& areBotsAttacking = AccountManager::Instance().IsAIAttack;
    // Both arrows flip the switch, since the direction is ignored. The first display leaves it
    // unchanged.
    if (isPressed) areBotsAttacking = !areBotsAttacking;
    label->SetText(areBotsAttacking ? "Attack" : "No Attack");
}
