// Base of all rows of rankings: place, player and score.
#pragma once
#include <string>

#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/shared_records.h"
#include "ui/label.h"
#include "ui/sprite.h"

std::string EscapedPlayerName(const CRankingRecordInfo& record);  // the player's id if there is no name

class UIRankPlayer : public MonoBehaviourObject {
public:
    Maybe<Label> labelRank;
    Ref<Picture> textureProfile;
    Maybe<Label> labelName, labelScore;
    FIELDS(labelRank, textureProfile, labelName, labelScore)

protected:
    void Write(const CRankingRecordInfo& record, std::string score);
};

class UIResultWeekRankItem : public UIRankPlayer {  // a row of a season that has ended
public:
    void Play(const CRankingRecordInfo& record);
};

class UIRankChangeItem : public UIRankPlayer {  // a row near the player's new place
public:
    void Play(const CRankingRecordInfo& record);
};
