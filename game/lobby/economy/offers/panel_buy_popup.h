// Shows a bought product, an entry of a package or a reward.
#pragma once
#include "audio/audio.h"
#include "game/net/protocol/enums.h"
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/sprite.h"

class PanelBuyPopup : public UIPopupPanel {
public:
    Ref<Object> btnConfirm, BtnClose;
    Ref<AudioClip> clipBuy;
    Maybe<Label> labelName, labelCount;
    Ref<Picture> textureIcon;
    Ref<Object> objBonusRate;
    Maybe<Label> labelBonusRate;
    Ref<Object> objEffectGradeEpic;
    Ref<Sprite> spEffectGrade;
    Ref<Object> objEffectGradeLegend;
    Ref<ClipPlayer> aniBG;
    Maybe<Label> labelGrade;
    FIELDS(btnConfirm, BtnClose, clipBuy, labelName, labelCount, textureIcon, objBonusRate, labelBonusRate,
           objEffectGradeEpic, spEffectGrade, objEffectGradeLegend, aniBG, labelGrade)

    // Call one of these before the popup opens. `offset` is money of the same type that the top bar must not show yet,
    // because later popups present it.
    void Init(int32_t productID, FollowUp onClose);
    void Init(EItemType type, int32_t id, int32_t amount, int64_t offset, FollowUp onClose);
    void OnIn(bool isFirstCall) override;
    void OnOut() override;

private:
    void ShowProduct();
    void ShowItem();

    struct ShownItem {
        EItemType type{};  // None if a product is shown
        int32_t id = 0, amount = 0;
        int64_t offset = 0;
    } m_item;
    int32_t m_productID = 0;
    FollowUp m_onClose;
};
