// For developers: rows of settings, each with two buttons. To add a setting, add a row to the layout, a function here,
// and a line to SETTINGS in the source file.
#pragma once
#include <string>
#include <vector>

#include "game/screens/ui_popup_panel.h"

class Label;

class PanelTestSetting : public UIPopupPanel {
public:
    struct ListData {
        Ref<Object> Left, Right;
        Ref<Label> Text;      // current value
        std::string FunName;  // the setting's name; an unknown one disables the row
        FIELDS(Left, Right, Text, FunName)
        Ref<PanelTestSetting> panel;
        void OnClockEvent(const Ref<Object>& button) const;  // without a button, only shows the current value
    };
    std::vector<ListData> listData;
    Ref<Object> btnOK;
    FIELDS(listData, btnOK)

    // `value`: 1 for the left button, -1 for the right one, 0 for neither.
    void AIAttack(const Ref<Label>& label, int32_t value, bool isPressed);

protected:
    void OnWake() override;
};
