/*
 * Puts a copy of an item's model on a copy of its stage and sets them in motion. Play replaces the
 * old stage, requests the model and starts the motion without waiting for it; Attach later fits
 * the model into its place. All endings meet in Complete(): a missing stage, an attached model, or
 * a fetch that ended without one. It empties m_onCompleted as it calls it, so the callback runs at
 * most once per Play.
 */
#include "game/lobby/equipment/equip_3d_viewer.h"

#include "core/flag.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/content/asset_manager.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/utility_objects.h"
#include "game/foundation/utility_shapes.h"
#include "game/refdata/item_row.h"
#include "game/screens/screen_assets.h"
#include "world/template.h"

COMPONENT(ItemPlace, Component)
COMPONENT(Equip3DViewer, MonoBehaviourObject)

namespace {
struct ViewedItem {
    EEquipType type{};
    std::string stage, model;
};
}  // namespace

static ViewedItem FindItem(int32_t id) {
    const CRefEquipInfo* info = DataManager::GetRefEquipInfo(id);
    // An unknown item has an empty stage name, which makes LoadObject return null and Play end
    // early.
    if (!info) return {};
    const auto type = EEquipType(info->Equiptype);
    return ItemRowValue(ItemTableOf(type), id, ViewedItem{.type = type}, [=](const auto& row) {
        return ViewedItem{type, row.Preview3DID, row.*ColumnsOf<decltype(row)>::asset};
    });
}

static const QueltoAssetEnum& ModelKindOf(EEquipType type) {
    switch (type) {
        case EEquipType::Helmet: return QueltoAssetEnum::Helmet;
        case EEquipType::Armor: return QueltoAssetEnum::Armor;
        case EEquipType::Shield: return QueltoAssetEnum::Shield;
        case EEquipType::Vehicle: return QueltoAssetEnum::Vehicle;
        // All remaining types are looked up as weapons.
        default: return QueltoAssetEnum::Weapon;
    }
}

// Relies on Destroy() taking the child out of its parent at once; otherwise the loop wouldn't end.
static void DestroyChildren(const Ref<Object>& object) {
    while (object->Count() > 0) object->Child(0)->Destroy();
}

Ref<Object> Equip3DViewer::Play(int32_t equipID, OnlyStage isOnlyStage, Callback<> onCompleted) {
    // A wait for the previous model would otherwise go on and call the new callback as soon as the
    // old fetch ends.
    Stop("AwaitModel");
    // A callback from an earlier Play that hasn't run yet is dropped without being called.
    m_onCompleted = isOnlyStage ? Callback<>() : std::move(onCompleted);
    const ViewedItem item = FindItem(equipID);
    const Ref<Object> stage = LoadObject(item.stage);
    if (!stage) {
        Complete();
        return {};
    }
    if (!isOnlyStage) LoadEquip(ModelKindOf(item.type), item.model, stage);
    if (item.type == EEquipType::Shield)
        Utility::DeepFind(stage, std::function<void(Ref<Object>)>([](Ref<Object> part) {
                              if (part->name.find("FX_") != std::string::npos) part->SetActive(false);
                          }));
    PlayMotion(item.type);
    PlayRotation(item.type);
    return stage;
}

Ref<Object> Equip3DViewer::LoadObject(const std::string& stage) {
    // Also protects PlayRotation, which uses the tween unchecked: without a tween there is no
    // stage, and Play returns before it gets there.
    if (!m_tweenRotation) return {};
    const Ref<Object> parent = m_tweenRotation->Host();
    // Cleared before the name is checked, so the old item disappears even if the new one has no
    // stage.
    DestroyChildren(parent);
    if (stage.empty()) return {};
    const Ref<Object> original = FindTemplate("Prefab/Viewer/" + stage);
    return original ? original->Copy(parent) : Ref<Object>();
}

// -- the model

void Equip3DViewer::LoadEquip(const QueltoAssetEnum& modelKind, const std::string& name, const Ref<Object>& parent) {
    LoadModel(modelKind, name, parent, [this](bool isPlaceholder, Ref<Object> model, Ref<Object> modelParent) {
        // A placeholder isn't shown; the callback stays pending until the real model is attached
        // or AwaitModel gives up.
        if (!isPlaceholder) Attach(model, modelParent);
    });
    // If LoadModel delivered at once, Attach has already emptied the callback and there is nothing
    // to wait for.
    if (m_onCompleted) Restart("AwaitModel", AwaitModel(name));
}

// Ignores effects, which can be much larger than the item.
static Bounds BoundsOf(const Ref<Object>& model) {
    std::vector<Ref<Renderer>> meshRenderers;
    for (const Ref<Renderer>& part : model->AllBelow<Renderer>(ONLY_SHOWN))
        if (part.As<MeshRenderer>() || part.As<SkinnedRenderer>()) meshRenderers.push_back(part);
    return Utility::MakeBounds(meshRenderers);
}

void ItemPlace::ScaleToFit(const Bounds& model) {
    // A model that turns about its vertical axis sweeps a circle as wide as its footprint's
    // diagonal: 3 by 4 needs 5.
    const float diameter = std::hypot(model.size.x, model.size.z);
    // An empty or flat model keeps the place's scale, since the divisions below need sizes above
    // 0.
    if (diameter <= 0 || model.size.y <= 0) return;
    // The tighter limit wins. In a place of 2 by 2, a model with diameter 5 and height 2 gets
    // min(0.4, 1) = 0.4.
    const float scale = std::min(width / diameter, height / model.size.y);
    const Vector3 anchor = isStanding ? model.center - Vector3(0, model.size.y / 2, 0) : model.center;
    Host()->SetLocalScale(Vector3(scale));
    // Moves the place so that the anchor lands where its origin was. At scale 0.4 and without
    // rotation, a centre at height 1 moves it down by 0.4. The shift adds to the current position,
    // so a second call would start from the moved place.
    Host()->SetLocalPosition(Host()->LocalPosition() - Host()->LocalRotation() * (anchor * scale));
}

void Equip3DViewer::Attach(const Ref<Object>& model, const Ref<Object>& parent) {
    DestroyChildren(parent);
    const Ref<Object> copy = model->Copy();  // no parent yet, so that it is measured upright
    Utility::Reset(copy);
    // Needed before measuring, because BoundsOf counts just the parts that are shown.
    copy->SetActive(true);
    Ref<Object> arm = Utility::FindChildByName(copy, "arm");
    if (!arm) arm = Utility::FindChildByName(copy, "Arm");
    // Hidden before measuring too, so that the arm doesn't make the item smaller.
    Show(arm, false);
    if (const Ref<ItemPlace> place = parent->Get<ItemPlace>()) place->ScaleToFit(BoundsOf(copy));
    // Keeping the local values lets the copy take on the place's scale, position and rotation.
    copy->SetParent(parent, Keep::Local);
    if (const Ref<VehicleObject> vehicle = copy->Below<VehicleObject>()) {
        vehicle->MaterialOptimize();
        vehicle->PlayOutgameIdle();
        vehicle->SetEnabled(false);
    }
    Complete();
}

// Covers a model that can't be loaded, for which Attach never runs. The name is taken by value
// because the routine outlives the caller's string.
Routine Equip3DViewer::AwaitModel(std::string name) {
    while (m_onCompleted && AssetManager::Instance().IsFetching(name)) co_await NextFrame();
    Complete();
}

// The field is emptied before the call, so a callback that starts another Play doesn't have its
// new callback erased. An empty callback is called as well, for instance when the stage is missing
// and none was given.
void Equip3DViewer::Complete() { std::exchange(m_onCompleted, {})(); }

// -- motion

void Equip3DViewer::PlayMotion(EEquipType type) {
    if (!m_motion) return;
    // Keeps a rotation left by the previous clip from carrying over into this one.
    m_motion->Host()->SetLocalRotation({1, 0, 0, 0});
    Utility::Replay(m_motion,
                    type == EEquipType::Vehicle ? "EquipPopupRenderTexture_Vehicle" : "EquipPopupRenderTextureIntro");
}

void Equip3DViewer::PlayRotation(EEquipType type) {
    m_tweenRotation->SetEnabled(false);  // the next SetEnabled(true) restarts it
    constexpr bool ignoreScale = true;
    // A vehicle isn't turned by the tween, which stays off. The object is reset because an earlier
    // item may have left it turned, but its scale is kept.
    if (type == EEquipType::Vehicle) return Utility::Reset(m_tweenRotation->Host(), Utility::Space::Self, ignoreScale);
    const bool isWeapon = type == EEquipType::Weapon;
    m_tweenRotation->SetFrom(isWeapon ? m_tweenRotWeaponFrom : m_tweenRotOtherFrom);
    m_tweenRotation->SetTo(isWeapon ? m_tweenRotWeaponTo : m_tweenRotOtherTo);
    m_tweenRotation->SetDelay(0);
    m_tweenRotation->SetEnabled(true);
}
