/*
 * Lists the languages of the text tables, one row each, and applies a choice immediately. OnIn
 * remembers the language in use, and the back button applies it again before closing, while the OK
 * button just closes.
 */
#include "game/lobby/progression/social/panel_option_language_popup.h"

#include "core/text.h"
#include "game/kit/rows.h"
#include "game/lobby/progression/social/letters.h"
#include "ui/texts.h"
#include "ui/touch_area.h"

COMPONENT(UIOutgameOptionLanguage, MonoBehaviourObject)
COMPONENT(PanelOptionLanguagePopup, UIPopupPanel)

void UIOutgameOptionLanguage::Initialize(const std::string& language, std::function<void()> onChosen) {
    labelLanguage->SetTerm(language);  // the term is named after the language
    Clicked(Host()).Set(this, [onChosen = std::move(onChosen)] { onChosen(); });
}

bool PanelOptionLanguagePopup::IsDescription(const std::string& name) {
    // A name with a letter that has no upper or lower case counts as a remark: "Deutsch" is kept,
    // "메모" is dropped. A language column therefore needs a name in a script with case.
    return name.empty() || HasCaselessLetter(name);
}

void PanelOptionLanguagePopup::OnIn(bool) {
    Clicked(btnOk).Set(this, [this] { Out(); });
    m_prevLanguage = Texts::Language();
    m_languages.clear();
    for (const std::string& name : Texts::Languages())
        if (!IsDescription(Trim(name))) m_languages.push_back(Trim(name));
    FillRows(m_rows, objListItem, grid, m_languages.size(), [this](UIOutgameOptionLanguage& row, size_t i) {
        row.Initialize(m_languages[i], [this, language = m_languages[i]] { ChangeLanguage(language); });
        row.Activate(m_languages[i] == m_prevLanguage);
    });
    Restart("Open", OpenList(grid, scrollview, objspringPanel, {0, 150, 0}));
}

void PanelOptionLanguagePopup::ChangeLanguage(const std::string& language) {
    Texts::SetLanguage(language);
    // Compares with the language actually in effect, not with the argument, so the check mark
    // follows what Texts accepted.
    for (size_t i = 0; i < m_languages.size(); ++i) m_rows[i]->Activate(m_languages[i] == Texts::Language());
}

void PanelOptionLanguagePopup::OnBackButton() {
    // Must run before Out, because OnOut clears the remembered language.
    if (!m_prevLanguage.empty()) ChangeLanguage(m_prevLanguage);
    Out();
}

void PanelOptionLanguagePopup::OnOut() { m_prevLanguage.clear(); }
