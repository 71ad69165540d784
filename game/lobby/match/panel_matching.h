// The versus screen, shown while the battle is prepared: both teams, entry fee, prize and remaining time. MainManager
// fills it.
#pragma once
#include <vector>

#include "audio/audio.h"
#include "core/flag.h"
#include "game/net/protocol/shared_records.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"

class UIMatchingSlot;

class PanelMatching : public UIPopupPanel {
public:
    enum class PlayerState { NONE = -1, ONLINE, OFFLINE, COUNT };  // a slot's state; OFFLINE if it waits for a player
    enum class ViewType { NONE = -1, VEHICLE, EQUIPMENT };
    using Slots = std::vector<Ref<UIMatchingSlot>>;

    Ref<Label> labelWaitTime;
    Ref<ClipPlayer> changeVehicle, changeEquipment;  // buttons that switch between vehicles and equipment
    Ref<AudioClip> audioIntro, audioOutro, audioCountDown, audioGoldDrop;
    std::vector<Ref<AudioClip>> audioMatchVox;
    Maybe<Label> labelAveragePrize, labelEntryFee;
    std::vector<Ref<Object>> listParticleTeamCoin, listParticleEnemyCoin;
    Slots teamSlotList, enemySlotList;
    FIELDS(labelWaitTime, changeVehicle, changeEquipment, audioIntro, audioOutro, audioCountDown, audioGoldDrop,
           audioMatchVox, labelAveragePrize, labelEntryFee, listParticleTeamCoin, listParticleEnemyCoin, teamSlotList,
           enemySlotList)

    void OnIn(bool isFirstCall) override;
    void OnUpdate() override;
    void OnBackButton() override {}  // a found match can't be left
    void Play(ETeam team);
    void PlayWaitTime(int32_t seconds);
    void SetActiveButtons(bool isActive);
    void SetTeam(ETeam team) { m_team = team; }
    bool IsIn(const CJoinedBattlePlayerInfo& player) const;
    void AddPlayer(const CJoinedBattlePlayerInfo& player);
    void RemovePlayer(const CJoinedBattlePlayerInfo& player);
    float PlayOutro();  // returns the clip's length in seconds

    static Ref<UIMatchingSlot> FindSlot(const Slots& slots, PlayerState state);
    static Ref<UIMatchingSlot> FindSlot(const Slots& slots, int64_t playerPID);
    bool IsCompleteMatching() const;  // no slot waits for a player
    void SetWaitTime(int32_t seconds, WithSound isSound);
    bool IsPlayChange() const;  // the animation of a change between the views is playing
    bool IsActiveButtons = false;

protected:
    void OnWake() override;

private:
    const Slots& SlotsOf(ETeam team) const { return team == m_team ? teamSlotList : enemySlotList; }
    template <class Call>
    void ForEachSlot(Call call) const;
    void Change(ViewType view);
    void PlayEntryFee(int32_t teamSize);

    Ref<Object> m_objectCahracter;
    ETeam m_team{};
    ViewType m_viewType = ViewType::NONE;
    double m_waitingAssignTimeSec = 0;  // world time at which the wait ends, 0 if none is running
    int32_t m_lastTime = 0;             // whole seconds left at the last update
    float m_prize = 0;                  // shown at the end of the count-up
};
