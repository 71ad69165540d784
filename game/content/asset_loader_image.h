// Shows a picture from a bundle in a widget as soon as it is there.
#pragma once
#include <string>

#include "core/flag.h"
#include "game/content/asset_types.h"
#include "game/content/quelto_asset_enum.h"
#include "world/component.h"

class Picture;

class AssetLoaderImage : public Component {
public:
    Ref<Picture> texTarget;  // none: the own object's
    FIELDS(texTarget)

    using AtItsSize = Flag<struct AtItsSizeTag>;
    // `type`: whose placeholder is seen until then. `makepixel`: the widget takes the picture's size.
    void SetUIImageWithDefault(const AssetDefines::AssetObjectEnum& type, const std::string& name, SaveFlag save_type,
                               bool load_first, AtOnce update_immediately = false, AtItsSize makepixel = false);
    void SetUIImageNoDefault(const std::string& name, SaveFlag save_type, bool load_first,
                             AtOnce update_immediately = false, AtItsSize makepixel = false);
    using WidgetToo = Flag<struct WidgetTooTag>;
    void Clear(WidgetToo clear_target = false);  // withdraws it; `clear_target` also empties the widget

protected:
    void OnWake() override;
    void OnDestroy() override { Clear(); }

private:
    void OnImage(bool is_default, const std::string& fullname, Ref<Texture> tex);

    std::string m_filename;  // "" when idle
    bool m_isMakePixel = false, m_updateImmediately = false;
};
