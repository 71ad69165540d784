// What every row of a ranking tells: who has which place, and with how much.
#pragma once
#include <string>

#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/shared_records.h"
#include "ui/label.h"
#include "ui/sprite.h"

std::string NameOfPlayer(const CRankingRecordInfo& record);  // safe for any label; without a name, his number

class UIRankPlayer : public MonoBehaviourObject {
public:
    Maybe<Label> labelRank;
    Ref<Picture> textureProfile;
    Maybe<Label> labelName, labelScore;
    FIELDS(labelRank, textureProfile, labelName, labelScore)

protected:
    void Write(const CRankingRecordInfo& record, std::string score);
};

class UIResultWeekRankItem : public UIRankPlayer {  // of a season that has ended
public:
    void Play(const CRankingRecordInfo& record);
};

class UIRankChangeItem : public UIRankPlayer {  // around the player's new place
public:
    void Play(const CRankingRecordInfo& record);
};
