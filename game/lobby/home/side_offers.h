// The button at the side of the home screen: one offer after the other, and videos that are watched for a reward.
#pragma once
#include <string>
#include <vector>

#include "game/foundation/concern_of.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "world/clip.h"

class PanelBattle;
namespace NORQ::ReferenceTable {
struct CRefShopProduct_new;
}

class SideOffers : public ConcernOf<PanelBattle, SideOffers> {
public:
    struct SideWidgets {
        Ref<Object> objSideDefault, btnSidePopup;
        Ref<ClipPlayer> animSidePopup;
        Ref<Object> objSideSpecial;
        Ref<Picture> texSidePopupSpecial;
        Maybe<Label> labelSideSpecialName, labelSideSpecialTimer;
        Ref<Object> objSideSpecialTimer, objSideUnlock, objSideRewardVideo;
        Ref<Picture> texSidePopupUnlock;
        Maybe<Label> labelSideUnlockBonus, labelSideUnlockCost;
        std::vector<std::string> AnimationSidePopupName{"BattleSideBtnIntro", "BattleSideBtnOutro"};
        FIELDS(objSideDefault, btnSidePopup, animSidePopup, objSideSpecial, texSidePopupSpecial, labelSideSpecialName,
               labelSideSpecialTimer, objSideSpecialTimer, objSideUnlock, objSideRewardVideo, texSidePopupUnlock,
               labelSideUnlockBonus, labelSideUnlockCost, AnimationSidePopupName)
    } side;

    void SetRollingPage();   // gathers the offers anew
    void ShowRollingPage();  // the next one

protected:
    void ShowOffers();  // the screen has come in
    void HideOffers();
    void ShowOfferTime();
    void ShowRollingPopup();  // the tap

private:
    using Product = NORQ::ReferenceTable::CRefShopProduct_new;
    const Product* RollingProduct() const;  // null: a video, or none
    bool IsVideo() const;
    Routine SidePopupRolling(float delay);
    void ShowOffer(const Product& product);
    Routine ShowOfferImage(Ref<Picture> picture, std::string assetID);

    std::vector<int32_t> m_listRolling;  // product ids; 0: a video
    int32_t m_curRolling = 0;
    bool m_isPU = false;  // the player had paid before, when the offers were last gathered
};
