// Many sprites in one texture, and the template that says where each lies.
#pragma once
#include "tools/builder/convert.h"

namespace Content {

struct ReadySprite {  // drawn elsewhere, as PNG
    std::string name;
    Bytes picture;
};

// A sprite's native size is that of its drawing, in design units. The attribute `data-border="left bottom right top"`
// of its svg element names what is not stretched.
Resources MakeAtlas(const Source& folder, BuildContext& shop, const std::vector<ReadySprite>& more = {});

}  // namespace Content
