// Both sides of a match that was found, while the battle is prepared: who comes, what it costs, what can be won, and
// how long it may still take. The lobby's controller fills it.
#pragma once
#include <vector>

#include "audio/audio.h"
#include "core/flag.h"
#include "game/net/protocol/shared_records.h"
#include "game/rules/amounts.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"

class UIMatchingSlot;

class PanelMatching : public UIPopupPanel {
public:
    enum class PlayerState { NONE = -1, ONLINE, OFFLINE, COUNT };  // never used; a player is there; one is awaited
    enum class ViewType { NONE = -1, VEHICLE, EQUIPMENT };
    using Slots = std::vector<Ref<UIMatchingSlot>>;

    Ref<Label> labelWaitTime;
    Ref<ClipPlayer> changeVehicle, changeEquipment;  // on buttons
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
    void OnBackButton() override {}  // who was found stays
    void Play(ETeam team);
    void PlayWaitTime(int32_t seconds);
    void SetActiveButtons(bool isActive);
    void SetTeam(ETeam team) { m_team = team; }
    bool IsIn(const CJoinedBattlePlayerInfo& player) const;
    void AddPlayer(const CJoinedBattlePlayerInfo& player);
    void RemovePlayer(const CJoinedBattlePlayerInfo& player);
    float PlayOutro();  // the clip's length, seconds

    static Ref<UIMatchingSlot> FindSlot(const Slots& slots, PlayerState state);
    static Ref<UIMatchingSlot> FindSlot(const Slots& slots, int64_t playerPID);
    bool IsCompleteMatching() const;  // nobody is awaited
    void SetWaitTime(int32_t seconds, WithSound isSound);
    bool IsPlayChange() const;  // the views change just now
    bool IsActiveButtons = false;

protected:
    void OnWake() override;

private:
    const Slots& RowOf(ETeam team) const { return team == m_team ? teamSlotList : enemySlotList; }
    template <class Call>
    void ForAll(Call call) const;
    void Change(ViewType view);
    void PlayFee(int32_t places);
    void WritePrize(float share);

    Ref<Object> m_objectCahracter;
    ETeam m_team{};
    ViewType m_viewType = ViewType::NONE;
    double m_waitingAssignTimeSec = 0;  // when the wait is over, game time; 0: nobody waits
    int32_t m_lastTime = 0;             // whole seconds told last
    Amounts m_prize;
};
