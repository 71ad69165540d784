// Pictures of the items in the tables. Items without a drawing are drawn from their model.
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

// Adds pictures such as "iconweapon^crossbow" to their bundles, and returns the items' icons for the atlas. Skips icons
// whose names are in `drawings`, because a source file exists for them.
std::vector<RenderedSprite> DrawItems(const TableTexts& tables, Bundles& bundles, const Resources& builtInResources,
                                      const std::set<std::string>& drawings, BuildContext& context);

struct MissingName {
    bool isError;  // false for a missing bundle, which is only a warning
    std::string text;
};
// Names in the tables for which there is no resource.
std::vector<MissingName> MissingNames(const TableTexts& tables, const Bundles& bundles,
                                      const std::set<std::string>& sprites, const std::set<std::string>& webPictures,
                                      const Terms& terms);

}  // namespace Content
