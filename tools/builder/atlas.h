// Packs sprites into one texture, and writes the template with their positions.
#pragma once
#include "tools/builder/convert.h"

namespace Content {

struct RenderedSprite {  // a finished PNG
    std::string name;
    Bytes picture;
};

// A sprite's native size is that of its drawing, in design units. The attribute `data-border="left bottom right top"`
// of the svg element sets the borders that are not stretched.
Resources MakeAtlas(const Source& folder, BuildContext& context,
                    const std::vector<RenderedSprite>& renderedSprites = {});

}  // namespace Content
