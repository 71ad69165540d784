// One player's place on the match-found screen: who it is, what it wears, and the figure on its vehicle, which is built
// out of the lobby's sight and shown here as a picture.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/lobby/match/panel_matching.h"
#include "game/net/protocol/shared_records.h"
#include "ui/label.h"
#include "ui/sprite.h"

class QueltoAssetEnum;

class UIMatchingSlot : public MonoBehaviourObject {
public:
    int32_t index = 0;  // within its side's row
    Ref<Object> waiting;
    std::vector<Ref<Object>> playerDataList;
    Maybe<Label> labelName;
    Maybe<Picture> texFlag, texPhoto;
    Ref<Object> youObject;
    std::vector<Ref<Object>> equips;  // first weapon, second weapon, thrown weapon, armour
    Ref<Object> objThrowWeaponLimitedEmpty;
    Ref<Picture> texModel;  // shows the figure
    FIELDS(index, waiting, playerDataList, labelName, texFlag, texPhoto, youObject, equips, objThrowWeaponLimitedEmpty,
           texModel)

    struct CEquip {
        Maybe<Picture> Icon;
        Maybe<Sprite> GradeEpic;  // Rare, too
        Ref<Object> GradeLegend;
        void SetActive(bool isActive);
    };

    PanelMatching::PlayerState State() const { return m_state; }
    const CJoinedBattlePlayerInfo* PlayerInfo() const { return m_playerInfo ? &*m_playerInfo : nullptr; }
    void Init(const CJoinedBattlePlayerInfo& player, const Ref<Object>& rider, bool isMyTeam);
    // The result: the length of a player's intro in seconds.
    float Play(PanelMatching::PlayerState state, PanelMatching::ViewType view);
    void Change(PanelMatching::ViewType view);
    void Stop();  // loads nothing more
    void Remove() { m_playerInfo.reset(); }

    void SetName(const std::string& name) { labelName->SetText(Literal(name)); }
    void SetFlag(const std::string& countryCode);
    void SetPhoto(const std::string& address);
    void SetPhotoTexture(Ref<Texture> picture) { texPhoto->SetTexture(picture); }
    void SetEquipImage(CEquip& place, const QueltoAssetEnum& kind, const std::string& name, int32_t grade);
    static void AttachEquipment(const Ref<Object>& rider, std::string_view node, const Ref<Object>& item);

protected:
    void OnWake() override;

private:
    void SetFlagTexture(bool isStandIn, const std::string& name, Ref<Texture> flag);
    void GetProfile(bool isSuccess, Ref<Texture> picture, std::string socialId);
    void ShowPerson();
    void ShowEquips();
    const CBattleEquipInfo* ItemIn(EEquipSlot slot) const;  // null: nothing is worn there
    Routine CreateModeling(Ref<Object> figure, Ref<Object> original, bool isMyTeam);

    std::optional<CJoinedBattlePlayerInfo> m_playerInfo;
    PanelMatching::PlayerState m_state = PanelMatching::PlayerState::NONE;
    Ref<Object> m_camera;    // where the figure stands
    std::string m_flagName;  // still awaited
    std::vector<CEquip> m_equips;
};
