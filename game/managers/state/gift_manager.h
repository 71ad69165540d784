// Receives the operator's gifts one after the other and shows each in a popup.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/event.h"
#include "core/ref.h"
#include "core/singleton.h"
#include "game/managers/state/package_info.h"
#include "game/net/protocol/error_codes.h"
#include "game/net/protocol/shared_records.h"

class GiftManager : public Tracked, public Singleton<GiftManager> {
public:
    using PackageInfo = ::PackageInfo;

    void PlayGiftPopUp();         // receives all gifts, then continues with the home screen's popups
    void PlayAddPurchasePopUp();  // receives the gifts of a purchase, then ends the purchase
    void Play();                  // continues with the next gift

    int32_t GetCount() const { return int32_t(m_listGiftInfo.size()); }
    std::optional<CGiftInfo> GetGiftInfo(EGiftType type) const;
    void Remove(int64_t giftID);
    void RemoveAt(int32_t index);
    void Clear();
    bool IsPanelBattleRecvGiftProcessing = false;  // while true, the top bar doesn't update the money by itself
    bool IsAddPurchase() const { return m_isAddPurchase; }

    // Shows the content of a chest that was received as a gift.
    static void RevealChest(const CChestRewardInfo& reward, const std::function<void()>& onEnd);

    // -- from the network
    void SetInfo(const std::vector<CGiftInfo>& gifts);
    void AddPurchaseInfo(const std::vector<CPurchaseEventInfo>& infos);

private:
    void Request(const CGiftInfo& gift);
    void Cancel();  // called when no answer will come
    void OnRecvGiftAck(EErrorCode code, int64_t giftID);
    void Show(const CGiftInfo& gift);
    void ShowRestoredPurchase(const CGiftInfo& gift);
    void ShowItem(EItemType type, int32_t id, int32_t amount, int64_t offset, std::function<void()> onClose);
    void ShowBonus(const CGiftInfo& gift, int32_t id, int32_t amount, std::function<void()> onClose);
    void ShowChest(const CGiftInfo* bonusGift);
    void PlayPackageItem();

    CGiftInfo m_requestedGift;  // the requested gift, until the answer arrives
    SingleSubscription m_onGiftAnswer;
    EGiftType m_curGiftType{};
    bool m_isAddPurchase = false;
    bool m_isReceivingPurchase = false;  // true while receiving the gifts of a purchase
    std::vector<CGiftInfo> m_listGiftInfo;
    std::vector<PackageInfo> m_listPackageInfo;
    std::vector<CPurchaseEventInfo> m_listAddPurchaseInfo;
};
