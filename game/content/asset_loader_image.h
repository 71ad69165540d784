// Loads a picture from a bundle and shows it in a widget. Not used yet.
#pragma once
#include <string>

#include "core/flag.h"
#include "game/content/asset_types.h"
#include "game/content/quelto_asset_enum.h"
#include "world/component.h"

class Picture;

class AssetLoaderImage : public Component {
public:
    Ref<Picture> texTarget;  // null for the Picture on this object
    FIELDS(texTarget)

    using UsePictureSize = Flag<struct UsePictureSizeTag>;
    // A `type` other than None hides the widget until the picture arrives. `makepixel`: the widget takes the picture's
    // size.
    void SetUIImageWithDefault(const AssetDefines::AssetObjectEnum& type, const std::string& name, SaveFlag save_type,
                               bool load_first, AtOnce update_immediately = false, UsePictureSize makepixel = false);
    void SetUIImageNoDefault(const std::string& name, SaveFlag save_type, bool load_first,
                             AtOnce update_immediately = false, UsePictureSize makepixel = false);
    using ClearWidget = Flag<struct ClearWidgetTag>;
    void Clear(ClearWidget clear_target = false);  // cancels the request; `clear_target` also clears its picture

protected:
    void OnWake() override;
    void OnDestroy() override { Clear(); }

private:
    void OnImage(bool is_default, const std::string& fullname, Ref<Texture> tex);

    std::string m_filename;  // the last requested picture; "" after Clear
    bool m_isMakePixel = false, m_updateImmediately = false;
};
