// Samples for developers: loading a model from a bundle, and an empty component for controlling a battle.
#pragma once
#include "game/content/asset_types.h"
#include "game/content/quelto_asset_enum.h"
#include "world/component.h"

class sampleAB : public Component {
public:
    std::string m_filename = "Vehicle06_2";
    SaveFlag m_saveFlag = SaveFlag::Global;
    QueltoAssetEnum m_assetEnum = QueltoAssetEnum::Vehicle;
    bool m_attachedScript = true, m_loadFirst = false;
    FIELDS(m_filename, m_saveFlag, m_attachedScript, m_loadFirst)
    OPERATIONS(Load_Asset, Clear_Ingame_Asset, Clear_Asset, IvkDelayed)

    void Load_Asset();
    void Clear_Ingame_Asset();
    void Clear_Asset();
    void IvkDelayed() {}

protected:
    void OnWake() override;

private:
    void OnVersions(bool isSuccess);
    void OnAsset(bool isPlaceholder, const std::string& name, Ref<Object> model);
};

class IngameDebugController : public Component {};
