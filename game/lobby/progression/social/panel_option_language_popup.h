// Chooses the language. A tap changes it at once; Escape restores the previous one.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"

class UIOutgameOptionLanguage : public MonoBehaviourObject {
public:
    Maybe<Label> labelLanguage;
    Ref<Object> objCheck;
    FIELDS(labelLanguage, objCheck)

    void Initialize(const std::string& language, std::function<void()> onChosen);
    void Activate(bool isCurrent) { Show(objCheck, isCurrent); }
};

class PanelOptionLanguagePopup : public UIPopupPanel {
public:
    Ref<Object> btnOk;
    Ref<Grid> grid;
    Ref<ScrollView> scrollview;
    Ref<UIOutgameOptionLanguage> objListItem;
    Ref<Object> objspringPanel;
    FIELDS(btnOk, grid, scrollview, objListItem, objspringPanel)

    void ChangeLanguage(const std::string& language);
    static bool IsDescription(const std::string& name);  // true if the table's column holds remarks, not a language
    void OnIn(bool isFirstCall) override;
    void OnOut() override;
    void OnBackButton() override;

private:
    std::vector<std::string> m_languages;  // one per row
    std::string m_prevLanguage;            // the language when the popup opened
    std::vector<Ref<UIOutgameOptionLanguage>> m_rows;
};
