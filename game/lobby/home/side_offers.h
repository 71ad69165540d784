// The button at the side of the home screen, which shows offers and a reward video in turn.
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

    void SetRollingPage();   // rebuilds the list of offers
    void ShowRollingPage();  // shows the next offer or the video

protected:
    void ShowOffers();  // called when the home screen opens
    void HideOffers();
    void ShowOfferTime();
    void ShowRollingPopup();  // opens the shown offer or the video

private:
    using Product = NORQ::ReferenceTable::CRefShopProduct_new;
    const Product* RollingProduct() const;  // null for a video or without offers
    bool IsVideoShown() const;
    Routine SidePopupRolling(float delay);
    void ShowOffer(const Product& product);
    Routine ShowOfferImage(Ref<Picture> picture, std::string assetID);

    std::vector<int32_t> m_listRolling;  // product ids, 0 for a video
    int32_t m_curRolling = 0;
    bool m_isPU = false;  // true if the player had already bought something when the list was built
};
