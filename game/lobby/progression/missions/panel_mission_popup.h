// Today's missions, and the chests for free and for kills.
#pragma once
#include <optional>

#include "game/net/protocol/shared_records.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/scroll_view.h"

class UIOutgameMissionFreeGift;
class UIOutgameMissionKill;
class UIOutgameMissionList;

class PanelMissionPopup : public UIPopupPanel {
public:
    Ref<UIOutgameMissionKill> kill;
    Ref<UIOutgameMissionFreeGift> freeGift;
    Ref<UIOutgameMissionList> list;
    Ref<Object> btnClose, btnGameMoney, btnCash;
    Maybe<Label> labelGameMoney, labelCash;
    Ref<Object> objGameMoney, objCash;  // where money that flies arrives
    Ref<ScrollView> scroll;
    FIELDS(kill, freeGift, list, btnClose, btnGameMoney, btnCash, labelGameMoney, labelCash, objGameMoney, objCash,
           scroll)

    void OnIn(bool isFirstCall) override;
    void Refresh();
    void PlayGoldEffect(int64_t beforeGold);  // counts for a second to what the player has now
    void PlayCashEffect(int64_t beforeCash);
    Vector3 GameMoneyPosition() const;  // in the world; zero without its object
    Vector3 CashPosition() const;

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    void OnOpenChestAck(const std::optional<CChestRewardInfo>& reward, EErrorCode code);
};
