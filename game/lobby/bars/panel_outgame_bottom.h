// The lobby's menu: five tabs along the bottom, with badges for gifts, new items and upgrades.
#pragma once
#include <array>
#include <functional>
#include <map>
#include <vector>

#include "core/flag.h"
#include "game/refdata/common_enums.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/sprite.h"

class PanelOutgameBottom : public UIPopupPanel {
public:
    using eOutgameMenu = CommonDefine::eOutgameMenu;
    struct UIMenuButton {
        eOutgameMenu Type = eOutgameMenu::None;
        Ref<Object> Trans;
        bool IsClicked = false;  // selected
        Color color;             // the menu's background while selected
        FIELDS(Type, Trans, IsClicked, color)
    };
    struct BadgeSocial {
        Ref<Object> objBadge;
        Maybe<Label> labelBadge;
        FIELDS(objBadge, labelBadge)
        void SetActive(bool isActive) { Show(objBadge, isActive); }
        void Text(std::string text) { labelBadge->SetText(std::move(text)); }
    };

    std::vector<UIMenuButton> m_buttons;  // from left to right
    Maybe<Sprite> m_spBG;
    Ref<Object> m_transMenu;
    BadgeSocial SocialBadge;
    Ref<ClipPlayer> ani, aniArrow;
    std::vector<Ref<Object>> objRankState;  // one per RankManager::RankStateType except NONE
    std::vector<Maybe<Sprite>> sprLine;     // each to the right of its button
    Ref<Object> objNewEquipBadge, objUpgradeEquipBadge;
    Maybe<Label> labelNewEquipBadge, labelUpgradeEquipBadge;
    FIELDS(m_buttons, m_spBG, m_transMenu, SocialBadge, ani, aniArrow, objRankState, sprLine, objNewEquipBadge,
           labelNewEquipBadge, objUpgradeEquipBadge, labelUpgradeEquipBadge)

    Callback<int> OnSelected, OnUnSelected;
    std::map<eOutgameMenu, std::function<Ref<UIPopupPanel>()>> screens;  // the tabs' screens, created on first use

    using OpensScreen = Flag<struct OpensTag>;
    static constexpr OpensScreen STAYS_CLOSED = false;
    void InitButton(int i, OpensScreen opensScreen = true);  // selects a tab and opens its screen
    eOutgameMenu CurrentMenu() const { return m_curMenu; }
    void SetEquipBadge();
    void SetSocialBadge();
    void Move(float downOffset);
    void ResetPos() { Move(0); }
    void PlayIntro();
    void PlayOutro();

    void OnIn(bool isFirstCall) override;

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    static constexpr int COUNT = 5;
    static constexpr std::array<int, COUNT> BasicX{-220, -110, 0, 110, 220};  // x of each button while selected
    static constexpr int BasicGapX = 135;  // from the selected button to its neighbours
    static constexpr int DodgeGapX = 110;  // between buttons that aren't selected
    static constexpr int LineGapX = 80;    // from the selected button to the lines next to it

    void OnClickButton(Ref<Object> button);
    void Select(int i, bool opensScreen = true);
    bool SelectedButton(int index);
    void SpreadButtons(int index);
    void PlaceLines(int index);
    void OpenPanel();
    Ref<UIPopupPanel> PanelOf(eOutgameMenu menu) const;

    std::array<int, COUNT> DodgeX{-245, -135, 0, 135, 245};  // current button positions
    float m_orgMenuPosY = 0;
    eOutgameMenu m_preMenu = eOutgameMenu::None, m_curMenu = eOutgameMenu::None;
};
