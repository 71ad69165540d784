// One player's slot on the versus screen: name, equipment, and the character on its vehicle, which is built outside the
// lobby's view and shown here as a picture.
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
    int32_t index = 0;  // number of the slot within its team, from 0
    Ref<Object> waiting;
    std::vector<Ref<Object>> playerDataList;
    Maybe<Label> labelName;
    Maybe<Picture> texFlag, texPhoto;
    Ref<Object> youObject;
    std::vector<Ref<Object>> equips;  // first weapon, second weapon, thrown weapon, armour
    Ref<Object> objThrowWeaponLimitedEmpty;
    Ref<Picture> texModel;  // shows the character
    FIELDS(index, waiting, playerDataList, labelName, texFlag, texPhoto, youObject, equips, objThrowWeaponLimitedEmpty,
           texModel)

    struct CEquip {
        Maybe<Picture> Icon;
        Maybe<Sprite> GradeEpic;  // coloured field behind rare and epic items
        Ref<Object> GradeLegend;
        void SetActive(bool isActive);
    };

    PanelMatching::PlayerState State() const { return m_state; }
    const CJoinedBattlePlayerInfo* PlayerInfo() const { return m_playerInfo ? &*m_playerInfo : nullptr; }
    void Init(const CJoinedBattlePlayerInfo& player, const Ref<Object>& riderTemplate, bool isMyTeam);
    // Returns the length of the player's intro in seconds, 0 for an empty slot.
    float Play(PanelMatching::PlayerState state, PanelMatching::ViewType view);
    void Change(PanelMatching::ViewType view);
    void Stop();
    void Remove() { m_playerInfo.reset(); }

    void SetName(const std::string& name) { labelName->SetText(EscapeText(name)); }
    void SetFlag(const std::string& countryCode);
    void SetPhoto(const std::string& address);
    void SetPhotoTexture(const Ref<Texture>& picture) { texPhoto->SetTexture(picture); }
    void SetEquipImage(CEquip& cell, const QueltoAssetEnum& assetKind, const std::string& name, int32_t grade);
    static void AttachEquipment(const Ref<Object>& rider, std::string_view nodeName, const Ref<Object>& item);

protected:
    void OnWake() override;

private:
    void SetFlagTexture(bool isPlaceholder, const std::string& name, Ref<Texture> flag);
    void GetProfile(bool isSuccess, Ref<Texture> picture, std::string socialID);
    void ShowPlayer();
    void ShowEquips();
    const CBattleEquipInfo* ItemIn(EEquipSlot slot) const;  // null if nothing is equipped there
    Routine CreateModeling(Ref<Object> figure, Ref<Object> riderTemplate, bool isMyTeam);

    std::optional<CJoinedBattlePlayerInfo> m_playerInfo;
    PanelMatching::PlayerState m_state = PanelMatching::PlayerState::NONE;
    Ref<Object> m_camera;    // parent of the character
    std::string m_flagName;  // the flag that is being loaded
    std::vector<CEquip> m_equips;
};
