#include "game/battle/battle_end.h"

void BattleEnd::PlayTimeOutResult(bool) {}
void BattleEnd::Finish(std::function<void()>) {}
void BattleEnd::Result(bool) {}
void BattleEnd::PlayResultPopup(bool, const CBattlePlayerResultInfo&, const std::map<ETeam, int32_t>&) {}
void BattleEnd::ReturnMain() {}
