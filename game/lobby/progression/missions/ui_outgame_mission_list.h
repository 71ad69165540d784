// The list of today's missions, in which the player collects rewards and renews missions.
#pragma once
#include <string>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/shared_records.h"
#include "ui/controls.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/sprite.h"

class AudioClip;
class EffectMoveMoney;
namespace NORQ::ReferenceTable {
struct CRefDailyMissionInfo;
}
namespace Quelto::Protocol {
struct CPData_CollectMissionRewardAck;
struct CPData_RenewMissionAck;
}  // namespace Quelto::Protocol

class UIOutgameMissionListItem : public MonoBehaviourObject {
public:
    Ref<Object> btnReward, btnRefresh, rewardObject, refreshObject;
    Maybe<Label> labelTitle, labelMessage;
    Ref<Object> barObject;
    Maybe<Label> labelCount;
    Maybe<Slider> sliderBar;
    Ref<Picture> textureBoxReward;
    Maybe<Sprite> spriteReward;
    Maybe<Label> labelReward;
    Ref<Object> loadingObject;
    Ref<EffectMoveMoney> effectCoin, effectCash;
    Ref<AudioClip> audioGetCoin, audioGetCash;
    FIELDS(btnReward, btnRefresh, rewardObject, refreshObject, labelTitle, labelMessage, barObject, labelCount,
           sliderBar, textureBoxReward, spriteReward, labelReward, loadingObject, effectCoin, effectCash, audioGetCoin,
           audioGetCash)

    void Init(const CMissionInfo& mission);
    int64_t MissionID() const { return m_id; }
    std::string GetSpriteName(EItemType reward) const;

private:
    using CRefDailyMissionInfo = NORQ::ReferenceTable::CRefDailyMissionInfo;
    void ShowReward(const CRefDailyMissionInfo& row);
    int64_t m_id = 0;
};

class UIOutgameMissionList : public MonoBehaviourObject {
public:
    Ref<Grid> grid;
    Ref<Object> effectObject;  // parent of flying money, above the rows
    Ref<UIOutgameMissionListItem> originalItem;
    Ref<Object> originalTime;  // last row, shown while the list isn't full
    Maybe<Label> labelTime;    // time until new missions arrive
    FIELDS(grid, effectObject, originalItem, originalTime, labelTime)

    void Init();

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnDestroy() override { ResetRequests(); }

private:
    using Row = UIOutgameMissionListItem;
    // Answers don't name the mission, and may arrive when the popup has closed or its rows have changed. Therefore the
    // list remembers the request, not the row.
    struct CollectRequest {
        int64_t id = 0;  // 0 if nothing is being collected
        EItemType rewardType{};
        int64_t oldGold = 0, oldCash = 0;  // balance before the reward
    };
    Routine CountDown(DateTime refreshTime);
    void CollectReward(int64_t id);
    void OnCollectMissionReward(const Quelto::Protocol::CPData_CollectMissionRewardAck& answer);
    void RenewMission(int64_t id);
    void OnRenewMission();
    void ResetRequests();
    bool HasOpenRequest(int64_t id) const;
    void ShowLoadingIcons();
    void PlayMoneyEffect(const CollectRequest& request);
    std::vector<Ref<Row>> m_rows;
    CollectRequest m_collectRequest;
    std::vector<int64_t> m_renewRequests;  // missions being renewed; answers arrive in the same order
};

// Shows the chest that is the mission's reward.
void ShowMissionChest(const Ref<Picture>& picture, const NORQ::ReferenceTable::CRefDailyMissionInfo& mission);
