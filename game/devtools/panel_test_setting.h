// For developers: rows of settings, each with two buttons. A new setting needs a row in the layout, an operation here,
// and its line in the table of the source file.
#pragma once
#include <string>
#include <vector>

#include "game/screens/ui_popup_panel.h"

class Label;

class PanelTestSetting : public UIPopupPanel {
public:
    struct ListData {
        Ref<PanelTestSetting> panel;
        Ref<Object> Left, Right;
        Ref<Label> Text;      // what the setting is now
        std::string FunName;  // which setting; a row with an unknown name can't be pressed
        FIELDS(Left, Right, Text, FunName)
        void OnClockEvent(const Ref<Object>& button) const;  // no button: only shows the setting
    };
    std::vector<ListData> listData;
    Ref<Object> btnOK;
    FIELDS(listData, btnOK)

    // The settings. `value`: 1 for the left button, -1 for the right one, 0 for neither.
    void AIAttack(const Ref<Label>& label, int32_t value, bool pressed);

protected:
    void OnWake() override;
};
