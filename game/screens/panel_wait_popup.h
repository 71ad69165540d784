// Shows a text with a changing number of dots while the player waits for an answer.
#pragma once
#include <string>

#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"

class PanelWaitPopup : public UIPopupPanel {
public:
    Maybe<Label> labelText;
    FIELDS(labelText)

    void SetPopup(const std::string& text);
    std::string GetText() const { return m_text + std::string(size_t(m_count), '.'); }
    void OnUpdate() override;
    void OnBackButton() override {}

private:
    static constexpr int MAX_COUNT = 3;
    std::string m_text;
    float m_time = 0;  // seconds since the number of dots changed
    int m_count = 0;
};
