// Today's missions, the free chests and the chest for kills.
#pragma once
#include <optional>

#include "game/net/protocol/error_codes.h"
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
    Ref<Object> objGameMoney, objCash;  // where flying money arrives
    Ref<ScrollView> scroll;
    FIELDS(kill, freeGift, list, btnClose, btnGameMoney, btnCash, labelGameMoney, labelCash, objGameMoney, objCash,
           scroll)

    void OnIn(bool isFirstCall) override;
    void Refresh();
    void PlayGoldEffect(int64_t oldGold);  // counts up to the current balance within a second
    void PlayCashEffect(int64_t oldCash);
    Vector3 GameMoneyPosition() const;  // world position, or (0, 0, 0) if objGameMoney is null
    Vector3 CashPosition() const;

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    void OnOpenChestAck(const std::optional<CChestRewardInfo>& reward, EErrorCode code);
};
