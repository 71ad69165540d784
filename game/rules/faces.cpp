/*
 * Finds a bot for a player's ID and cuts the face's name out of its portrait path.
 */
#include "game/rules/faces.h"

#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

std::string FaceOf(int64_t playerPID) {
    const auto& bots = DataManager::DicRefAIProfile();
    const CRefAIProfile* bot = DataManager::GetRefAIProfile(int32_t(playerPID));
    // Unsigned, so that negative IDs can't give a negative index. ID 17 with 5 bots picks index 2.
    if (!bot && !bots.empty()) bot = &*(bots.begin() + int64_t(uint64_t(playerPID) % bots.size()));
    if (!bot) return "";
    const std::string portrait = bot->ImgAsset.substr(bot->ImgAsset.rfind('/') + 1);
    return portrait.substr(0, portrait.find('.'));
}
