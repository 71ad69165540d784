/*
 * Lets the player step to a month and hands it to the caller through a promise. AskForMonth stores
 * the promise in the popup and returns its pending answer; OK finishes it with the month, and
 * OnOut finishes it empty if it is still there. The month is one number, year * 12 + month - 1, so
 * that steps across a year's end need no special case.
 */
#include "game/lobby/progression/panel_date_popup.h"

#include <algorithm>

#include "core/flag.h"
#include "core/text.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/touch_area.h"

COMPONENT(PanelDatePopup, UIPopupPanel)

static constexpr int AGE_SHOWN_FIRST = 12, MAX_AGE = 100;  // years

Pending<std::optional<DateTime>> PanelDatePopup::AskForMonth() {
    Promise<std::optional<DateTime>> promise;
    Pending<std::optional<DateTime>> answer = promise.Get();
    if (const Ref<PanelDatePopup> popup = PrefabManager::Get<PanelDatePopup>()) {
        popup->m_promise = promise;
        UIPopupPanelManager::PlayPopup(popup, WITH_SOUND);
    } else {
        // Without a popup nobody could finish the promise, and the caller would wait forever.
        promise.Finish({});
    }
    return answer;
}

void PanelDatePopup::OnIn(bool isFirstCall) {
    if (isFirstCall) {
        const DateTime today = DateTime::LocalNow();
        // May 2024 gives 2012 * 12 + 4 = 24148, which ShowDate splits into year 2012 and month 5.
        m_chosenMonth = (today.Year() - AGE_SHOWN_FIRST) * 12 + today.Month() - 1;
        AddMonthsOnTap(btnMonthBack, -1);
        AddMonthsOnTap(btnMonthNext, 1);
        AddMonthsOnTap(btnYearBack, -12);
        AddMonthsOnTap(btnYearNext, 12);
        Clicked(btnClose).Set(this, [this] { Out(); });
        Clicked(btnOk).Set(this, [this] {
            if (m_promise) m_promise->Finish(DateTime::Of(m_chosenMonth / 12, m_chosenMonth % 12 + 1, 1));
            // Must be emptied before Out, or OnOut would finish the same promise a second time.
            m_promise.reset();
            Out();
        });
    }
    ShowDate();
}

void PanelDatePopup::OnOut() {
    if (m_promise) m_promise->Finish({});
    m_promise.reset();
}

void PanelDatePopup::AddMonthsOnTap(const Ref<Object>& button, int months) {
    Clicked(button).Set(this, [this, months] {
        const DateTime today = DateTime::LocalNow();
        const int currentMonth = today.Year() * 12 + today.Month() - 1;
        m_chosenMonth = std::clamp(m_chosenMonth + months, currentMonth - MAX_AGE * 12, currentMonth);
        ShowDate();
    });
}

void PanelDatePopup::ShowDate() {
    labelMonth->SetTerm(Format("Month_{0}", m_chosenMonth % 12 + 1));
    labelYear->SetText(std::to_string(m_chosenMonth / 12));
}
