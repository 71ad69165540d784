// Pictures of what the tables name: an item without a drawing of its own is drawn from its model.
#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "game/refdata/table_package.h"
#include "tools/builder/atlas.h"
#include "tools/builder/texts.h"

namespace Content {

using Bundles = std::map<std::string, Resources>;

// Adds "iconweapon^crossbow" and the like to their bundles, and gives the items' icons for the atlas of all sprites.
// `known` are the sprites that were drawn by hand.
std::vector<ReadySprite> DrawItems(const TableTexts& tables, Bundles& bundles, const Resources& builtIn,
                                   const std::set<std::string>& known, BuildContext& shop);

struct MissingName {
    bool isError;  // else the model of an item that is still to be made
    std::string text;
};
// What the tables name and nobody made.
std::vector<MissingName> MissingNames(const TableTexts& tables, const Bundles& bundles,
                                      const std::set<std::string>& sprites, const std::set<std::string>& web,
                                      const Terms& terms);

}  // namespace Content
