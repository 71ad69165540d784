#include "sight.h"

#include <algorithm>
#include <set>

#include "core/text.h"
#include "core/type.h"
#include "game/battle/rider/character_object.h"
#include "game/screens/ui_popup_panel.h"
#include "render/effects.h"
#include "ui/controls.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"
#include "ui/sprite.h"
#include "ui/stage.h"
#include "ui/testing.h"
#include "ui/widget.h"
#include "world/clip.h"
#include "world/object.h"
#include "world/template.h"
#include "world/world.h"

namespace {

constexpr const char* THERE = "is there";
constexpr int MAX_ROWS = 8;

class Sight {
public:
    explicit Sight(Seen& seen) : m_seen(seen) {}
    ~Sight() { m_seen.lines.insert(m_seen.lines.end(), m_moved.begin(), m_moved.end()); }

    void LookAtFields(const std::string& prefix, const Variable& variable) {
        for (const Field& field : variable.type->Ready().fields) LookAt(prefix + field.name, variable.Find(field.name));
    }

private:
    void LookAt(const std::string& name, const Variable& variable) {
        const Type& type = variable.type->Ready();
        if (type.kind == EKind::Reference) {
            const Value value = variable.Get();
            if (const Ref<Tracked>* target = value.If<Ref<Tracked>>()) Follow(name, *target);
        } else if (type.kind == EKind::List) {
            for (size_t i = 0; i < type.count(variable.data); ++i) {
                const std::string entry = name + "." + std::to_string(i);
                const size_t before = m_seen.lines.size();
                m_isListed = true;
                LookAt(entry, variable.Find(std::to_string(i)));
                Write(entry, JoinLines(entry, before));
            }
        } else if (type.kind == EKind::Record) {
            LookAtFields(name + ".", variable);
        }
    }
    void Follow(const std::string& name, const Ref<Tracked>& target) {
        const bool isListed = std::exchange(m_isListed, false);
        const Ref<Component> part = target.As<Component>();
        const Ref<Object> object = part ? part->Host() : target.As<Object>();
        if (!object || !object->IsActive()) return;
        m_seen.places.emplace(name, object);
        if (const Ref<ClipPlayer> player = part.As<ClipPlayer>()) return Write(name, Playing(*player));
        if (const Ref<ParticleSystem> effect = part.As<ParticleSystem>()) {
            WriteChanges(name, *object);
            return Write(name, effect->IsPlaying() ? "sparkles" : "");
        }
        if (const Ref<ScrollView> view = part.As<ScrollView>()) return Write(name, Scrolled(*view));
        if (!m_known.insert({object.Target(), part.Target()}).second) return;
        WriteChanges(name, *object);
        if (part.As<Grid>()) return LookAtRows(name, *object);
        const size_t before = m_seen.lines.size();
        if (part && !part.As<Widget>() && !part.As<Slider>() && !part.As<Toggle>())
            LookAtFields(name + ".", VariableOf(*part));
        if (m_seen.lines.size() > before) return;
        const bool isRead = part.As<Widget>() || part.As<Slider>() || part.As<TextInput>();
        Write(name, !part && isListed ? PicturesOn(*object) : Reading(*object, isRead));
    }
    static std::string PicturesOn(const Object& object) {
        std::string all;
        for (const Ref<Picture>& picture : object.AllBelow<Picture>(false))
            if (picture->texture && !picture->texture->name.empty() && picture->DrawnAlpha() > 0)
                all += (all.empty() ? "" : "+") + picture->texture->name;
        return all.empty() ? THERE : all;
    }
    // Joins the lines of a row or of a list's entry into one.
    std::string JoinLines(const std::string& name, size_t from) {
        std::string all;
        for (size_t i = from; i < m_seen.lines.size(); ++i) {
            const auto& [part, reading] = m_seen.lines[i];
            const std::string own = part.size() > name.size() ? part.substr(name.size() + 1) : "";
            if (own.empty() && m_seen.lines.size() > from + 1) continue;
            const bool isPlain = reading == THERE && !own.empty();
            all += (all.empty() ? "" : ", ") + own + (own.empty() || isPlain ? "" : " ") + (isPlain ? "" : reading);
        }
        m_seen.lines.resize(from);
        return all;
    }
    static std::string Scrolled(const ScrollView& view) {  // how far the view is scrolled, "" at its beginning
        if (!view.ShouldMove()) return "";
        const Rect all = view.ContentBounds(), window = view.Layer()->Window();
        const float share = view.movement == ScrollView::Movement::Horizontal
                                ? (window.x - all.x) / (all.width - window.width)
                                : (all.y + all.height - window.y - window.height) / (all.height - window.height);
        return std::abs(share) < 0.01f ? "" : Format("scrolled {0:0}%", std::round(share * 100));
    }
    void WriteChanges(const std::string& name, const Object& object) {
        if (const std::string place = PlaceOf(object); !place.empty()) m_moved.emplace_back(name + MOVED, place);
        if (const std::string size = SizeOf(object); !size.empty()) m_moved.emplace_back(name + RESIZED, size);
    }
    static std::string SizeOf(const Object& object) {  // "" if it is unchanged or depends on anchors or on a text
        const Ref<Object> original = OriginalOf(object);
        const Ref<Widget> now = object.Get<Widget>(), before = original ? original->Get<Widget>() : Ref<Widget>();
        if (!now || !before || object.Get<Anchors>() || now.As<Label>()) return "";
        if (now->width == before->width && now->height == before->height) return "";
        return Format("{0}x{1}", now->width, now->height);
    }
    // Returns the position of an object that the screen has moved from its place in the layout, else "".
    static std::string PlaceOf(const Object& object) {
        const Object* above = object.Owner();
        if (!above || above->Get<Grid>() || object.Get<Anchors>()) return "";
        const Ref<Object> original = OriginalOf(object);
        if (!original) return "";
        const Vector3 place = object.LocalPosition(), before = original->LocalPosition();
        if (length(Vector2(place - before)) < 1) return "";
        return Format("{0:0}, {1:0}", std::round(place.x), std::round(place.y));
    }
    static Ref<Object> OriginalOf(const Object& object) {
        if (const Ref<UIPopupPanel> screen = object.Get<UIPopupPanel>())
            return FindTemplate("UI/" + screen->Class()->name);
        const Ref<Object> above = object.Owner() ? OriginalOf(*object.Owner()) : Ref<Object>();
        for (int i = 0; above && i < above->Count(); ++i)
            if (above->Child(i)->name == object.name) return above->Child(i);
        return {};
    }
    // Describes the first MAX_ROWS rows. If there are more, counts them all.
    void LookAtRows(const std::string& name, const Object& grid) {
        std::vector<Ref<Object>> rows;  // in reading order
        for (int i = 0; i < grid.Count(); ++i)
            if (grid.Child(i)->IsActiveSelf()) rows.push_back(grid.Child(i));
        std::ranges::stable_sort(rows, {}, [](const Ref<Object>& row) {
            const Vector3 at = row->LocalPosition();
            return std::pair(-std::lround(at.y), std::lround(at.x));
        });
        int number = 0;
        for (const Ref<Object>& child : rows) {
            const std::string row = name + "." + std::to_string(number++);
            const size_t before = m_seen.lines.size();
            std::vector<Ref<Component>> parts = child->Components();
            const auto isPlain = [](const Ref<Component>& part) { return bool(part.As<Widget>()); };
            if (!std::ranges::all_of(parts, isPlain)) std::erase_if(parts, isPlain);
            for (const Ref<Component>& part : parts) Follow(row, part);
            const std::string all = JoinLines(row, before);
            if (number <= MAX_ROWS) Write(row, all);
        }
        if (number > MAX_ROWS) Write(name, std::to_string(number) + " rows");
    }
    static std::string Playing(const ClipPlayer& player) {
        std::string all;
        for (const Ref<Clip>& clip : player.clips) {
            const std::string name = clip ? clip->name.substr(clip->name.rfind('/') + 1) : "";
            if (clip && player.IsPlaying(name)) all += " " + name;
        }
        return all.empty() ? "" : "plays" + all;
    }
    static std::string Reading(Object& object, bool isRead) {
        const Ref<Widget> widget = object.Get<Widget>();
        if (widget && (!widget->IsEnabled() || widget->DrawnAlpha() <= 0)) return "";
        if (const Ref<Toggle> toggle = object.Get<Toggle>()) return toggle->IsOn() ? "on" : "off";
        if (const Ref<Slider> slider = object.Get<Slider>()) return Format("{0:0}%", std::round(slider->value * 100));
        std::string reading = isRead ? Read(&object) : "";  // not for buttons: their text comes from the layout
        if (const Ref<Button> button = object.Get<Button>(); button && button->CurrentLook() == Button::Look::Disabled)
            return "is grey";
        const Ref<Sprite> sprite = widget.As<Sprite>();
        if (reading.empty() && sprite)  // names the image if it isn't the layout's
            if (const Ref<Object> original = OriginalOf(object); original && original->Get<Sprite>())
                if (original->Get<Sprite>()->sprite != sprite->sprite) reading = sprite->sprite;
        if (reading.empty()) return THERE;
        if (sprite && sprite->IsFilled()) reading += Format(" {0:0}% filled", std::round(sprite->amount * 100));
        if (widget && !(widget->tint == Color{1, 1, 1, 1})) {
            reading += " #";
            for (const float part : {widget->tint.r, widget->tint.g, widget->tint.b})
                reading += Format("{0:X2}", int(part * 255 + 0.5f));
        }
        return reading;
    }
    void Write(const std::string& name, std::string reading) {
        if (reading.empty()) return;
        std::ranges::replace(reading, '\n', '|');
        m_seen.lines.emplace_back(name, reading);
    }

    Seen& m_seen;
    std::vector<std::pair<std::string, std::string>> m_moved;
    bool m_isListed = false;  // the next object is an entry of a list field: its pictures are described
    std::set<std::pair<const void*, const void*>> m_known;  // object and component of the fields already described
};

}  // namespace

void LookAt(const Ref<Component>& screen, Seen& seen) {
    if (!screen || !screen->Host()->IsActive()) return;
    const std::string& name = screen->Class()->name;
    seen.places.emplace(name, screen->Host());
    Sight(seen).LookAtFields(name + ".", VariableOf(*screen));
}

static std::string ModelOf(const Renderer& renderer) {
    const auto* solid = dynamic_cast<const MeshRenderer*>(&renderer);
    const auto* skin = dynamic_cast<const SkinnedRenderer*>(&renderer);
    const Ref<Mesh> mesh = solid ? solid->mesh : skin ? skin->mesh : Ref<Mesh>();
    return mesh ? mesh->name.substr(0, mesh->name.find('/')) : "";
}
static bool IsInSight(const Renderer& part) {
    if (const Ref<Stage> stage = part.Host()->Above<Stage>()) return stage->picture && stage->picture->DrawnAlpha() > 0;
    const Ref<Camera> camera = Camera::Main();
    return camera && camera->Sees(part.WorldBounds());
}

void LookAtModels(World& world, Seen& seen) {
    std::map<std::string, std::set<std::string>> places;
    for (const Ref<Renderer>& renderer : world.All<Renderer>()) {
        const std::string model = ModelOf(*renderer);
        if (model.empty() || !renderer->IsEnabled() || !IsInSight(*renderer)) continue;
        const Ref<UIPopupPanel> screen = renderer->Host()->Above<UIPopupPanel>();
        const Object* top = renderer->Host();
        while (top->Owner()) top = top->Owner();
        auto& there = places[(screen ? screen->Class()->name : top->name) + " models"];
        there.insert(model);
        if (const Ref<CharacterObject> rider = renderer->Host()->Above<CharacterObject>())
            there.insert("\"" + rider->LastAnim() + "\"");
    }
    for (const auto& [place, models] : places) {
        std::string all;
        for (const std::string& model : models) all += (all.empty() ? "" : "+") + model;
        seen.lines.emplace_back(place, all);
    }
}
