/*
 * Writes what the ranking rows have in common: place, name, portrait and score. The row types
 * differ in how they format the score before they pass it to Write.
 */
#include "game/lobby/progression/rankings/ui_rank_player.h"

#include "core/text.h"
#include "game/kit/pictures.h"
#include "game/rules/money_text.h"

COMPONENT(UIRankPlayer, MonoBehaviourObject)
COMPONENT(UIResultWeekRankItem, UIRankPlayer)
COMPONENT(UIRankChangeItem, UIRankPlayer)

std::string EscapedPlayerName(const CRankingRecordInfo& record) {
    // Only the name needs escaping; the id consists of digits.
    return record.FacebookFirstName.empty() ? std::to_string(record.PID) : EscapeText(record.FacebookFirstName);
}

void UIRankPlayer::Write(const CRankingRecordInfo& record, std::string score) {
    labelRank->SetText(Format("{0:N0}", record.Rank));
    labelScore->SetText(std::move(score));
    labelName->SetText(EscapedPlayerName(record));
    ShowPortrait(textureProfile, record.FacebookUserID, record.PID);
}

// The score has no digit grouping here: 12500 is written as 12500.
void UIResultWeekRankItem::Play(const CRankingRecordInfo& record) { Write(record, std::to_string(record.Score)); }

void UIRankChangeItem::Play(const CRankingRecordInfo& record) { Write(record, IntException::ToGold(record.Score)); }
