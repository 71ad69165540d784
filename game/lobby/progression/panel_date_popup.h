// Asks for a month and a year.
#pragma once
#include <optional>

#include "core/datetime.h"
#include "core/pending.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"

class PanelDatePopup : public UIPopupPanel {
public:
    Ref<Object> btnOk, btnClose, btnMonthBack, btnMonthNext, btnYearBack, btnYearNext;
    Maybe<Label> labelMonth, labelYear;
    FIELDS(btnOk, btnClose, btnMonthBack, btnMonthNext, btnYearBack, btnYearNext, labelMonth, labelYear)

    static Pending<std::optional<DateTime>> AskForMonth();  // first day of the month; empty if cancelled

    void OnIn(bool isFirstCall) override;
    void OnOut() override;

private:
    void AddMonthsOnTap(const Ref<Object>& button, int months);
    void ShowDate();

    int m_chosenMonth = 0;  // counted from year 0
    std::optional<Promise<std::optional<DateTime>>> m_promise;
};
