/*
 * Turns what is visible on a screen and in the 3D world into short named texts, collected in a
 * VisibleFields. LookAt walks the reflected fields of a screen component through a FieldReader,
 * which follows references, lists and records down to single objects and gives each a reading such
 * as a text, a percentage or "is there". Deviations from the screen's layout template go to a
 * separate geometry list, so content and placement stay apart. LookAtModels does the same for
 * renderers, grouping them by the screen or root object they belong to. Both functions only append
 * to the caller's VisibleFields.
 */
#include "sight.h"

#include <algorithm>
#include <set>

#include "core/text.h"
#include "core/type.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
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

// Reading of an element that is visible but has nothing more specific to tell. JoinLines compares
// against this text and then keeps the field name alone.
constexpr const char* IS_THERE = "is there";
constexpr int MAX_ROWS = 8;

// The separator is added only once some text exists, so empty parts at the front leave no stray
// separator.
std::string Join(const std::vector<std::string>& parts, const char* separator) {
    std::string text;
    for (const std::string& part : parts) text += (text.empty() ? "" : separator) + part;
    return text;
}

// Keeps what follows the last slash: "Walk/idle" gives "idle". Without a slash, rfind returns
// npos, and adding 1 wraps to 0, so the whole name is kept.
std::string NameOf(const Clip& clip) { return clip.name.substr(clip.name.rfind('/') + 1); }

// Reads one screen recursively. Nested parts first append their own lines, and the caller that
// remembered the old count then folds that tail into one line. This works only while everything in
// between appends to the end of the lists. One reader serves one screen, because m_knownParts
// remembers what has been described.
class FieldReader {
public:
    explicit FieldReader(VisibleFields& fields) : m_fields(fields) {}

    void LookAtFields(const std::string& prefix, const Variable& variable) {
        for (const Field& field : variable.type->Ready().fields) LookAt(prefix + field.name, variable.Find(field.name));
    }

private:
    // Dispatches on the reflected type. Fields of other kinds, such as plain numbers, produce
    // nothing, since only references lead to something visible.
    void LookAt(const std::string& name, const Variable& variable) {
        const Type& type = variable.type->Ready();
        if (type.kind == ETypeKind::Reference) {
            const Value value = variable.Get();
            if (const Ref<Tracked>* target = value.GetIf<Ref<Tracked>>()) LookAtReference(name, *target);
        } else if (type.kind == ETypeKind::List) {
            for (size_t i = 0; i < type.count(variable.data); ++i) {
                const std::string entryName = name + "." + std::to_string(i);
                // Everything appended past this count belongs to the entry, and JoinLines removes
                // it again before the single joined line is written.
                const size_t oldCount = m_fields.lines.size();
                // Set anew for each entry, because LookAtReference clears it as soon as it reads a
                // reference.
                m_isListed = true;
                LookAt(entryName, variable.Find(std::to_string(i)));
                Write(entryName, JoinLines(entryName, oldCount));
            }
        } else if (type.kind == ETypeKind::Record) {
            LookAtFields(name + ".", variable);
        }
    }
    // Describes one referenced component or object under the given name. The order of the checks
    // matters: clip players, effects and scroll views return before the duplicate check, so they
    // are reported under each field that refers to them, while other parts are described once.
    void LookAtReference(const std::string& name, const Ref<Tracked>& target) {
        // Taking the flag and clearing it at once keeps it from reaching the fields nested inside
        // this object.
        const bool isListed = std::exchange(m_isListed, false);
        const Ref<Component> part = target.As<Component>();
        const Ref<Object> object = part ? part->Host() : target.As<Object>();
        // An inactive object leaves no trace at all, not even an entry in places.
        if (!object || !object->IsActive()) return;
        m_fields.places.emplace(name, object);
        if (const Ref<ClipPlayer> player = part.As<ClipPlayer>()) return Write(name, ClipText(*player));
        if (const Ref<ParticleSystem> effect = part.As<ParticleSystem>()) {
            WriteGeometry(name, *object);
            // A stopped effect yields an empty reading, which Write drops, though its geometry may
            // already have been recorded.
            return Write(name, effect->IsPlaying() ? "sparkles" : "");
        }
        if (const Ref<ScrollView> view = part.As<ScrollView>()) return Write(name, ScrollText(*view));
        // Besides avoiding duplicates, this ends the recursion when components refer to each other
        // in a circle. The pair keeps two components on one object distinct, and also a reference
        // to the object itself, whose part is null.
        if (!m_knownParts.insert({object.Target(), part.Target()}).second) return;
        WriteGeometry(name, *object);
        if (part.As<Grid>()) return LookAtRows(name, *object);
        const size_t oldCount = m_fields.lines.size();
        // Widgets, sliders and toggles are read as a whole by ReadingOf. Other components are
        // opened up, and their own fields are described under this name.
        if (part && !part.As<Widget>() && !part.As<Slider>() && !part.As<Toggle>())
            LookAtFields(name + ".", VariableOf(*part));
        // If the component's fields said something, that stands for the object. Otherwise it gets
        // a reading of its own below.
        if (m_fields.lines.size() > oldCount) return;
        const bool isTextRead = part.As<Widget>() || part.As<Slider>() || part.As<TextInput>();
        // A bare object in a list is told apart by the textures drawn on it, as its mere presence
        // would say little about the entry.
        Write(name, !part && isListed ? PicturesOn(*object) : ReadingOf(*object, isTextRead));
    }
    static std::string PicturesOn(const Object& object) {
        std::string names;
        for (const Ref<Picture>& picture : object.AllBelow<Picture>(false))
            if (picture->texture && !picture->texture->name.empty() && picture->DrawnAlpha() > 0)
                names += (names.empty() ? "" : "+") + picture->texture->name;
        return names.empty() ? IS_THERE : names;
    }
    // Joins the lines of a row or of a list's entry into one.
    std::string JoinLines(const std::string& name, size_t start) {
        std::string all;
        for (size_t i = start; i < m_fields.lines.size(); ++i) {
            const auto& [fieldName, reading] = m_fields.lines[i];
            // The extra 1 skips the dot after the prefix. A line named like the entry itself has
            // no field part.
            const std::string field = fieldName.size() > name.size() ? fieldName.substr(name.size() + 1) : "";
            // The entry's own reading counts only when it is the sole line; beside named fields it
            // is left out.
            if (field.empty() && m_fields.lines.size() > start + 1) continue;
            const bool isThere = reading == IS_THERE && !field.empty();
            all += (all.empty() ? "" : ", ") + field + (field.empty() || isThere ? "" : " ") + (isThere ? "" : reading);
        }
        m_fields.lines.resize(start);
        return all;
    }
    // Counterpart of JoinLines for geometry. The character skipped after the prefix is a dot for a
    // nested field or the space of a suffix, so "G.0 size" with "90x40" becomes "size 90x40".
    std::string JoinGeometry(const std::string& name, size_t start) {
        std::vector<std::string> entries;
        for (size_t i = start; i < m_fields.geometry.size(); ++i)
            entries.push_back(m_fields.geometry[i].first.substr(name.size() + 1) + " " + m_fields.geometry[i].second);
        m_fields.geometry.resize(start);
        return Join(entries, ", ");
    }
    static std::string ScrollText(const ScrollView& view) {  // returns the scroll position, "" at the start
        if (!view.CanScroll()) return "";
        const Rect page = view.ContentBounds(), window = view.Layer()->Window();
        // The distance between the leading edges is divided by how much longer the page is than
        // the window. Vertically the top edges count: a page with y -300 and height 800 and a
        // window with y 0 and height 400 give (500 - 400) / 400, so "scrolled 25%".
        const float ratio = view.movement == ScrollView::Movement::Horizontal
                                ? (window.x - page.x) / (page.width - window.width)
                                : (page.y + page.height - window.y - window.height) / (page.height - window.height);
        return std::abs(ratio) < 0.01f ? "" : Format("scrolled {0:0}%", std::round(ratio * 100));
    }
    static bool IsAnimated(const Object& object) {
        // A clip on an ancestor moves the object as well, so the whole chain up to the root is
        // checked.
        for (const Object* at = &object; at; at = at->ParentPointer())
            if (const Ref<ClipPlayer> player = at->Get<ClipPlayer>(); player && !ClipText(*player).empty()) return true;
        return false;
    }
    void WriteGeometry(const std::string& name, const Object& object) {
        // While a clip plays, position and size depend on the moment of reading, so they would
        // differ from run to run.
        if (IsAnimated(object)) return;
        const auto write = [&](const char* suffix, const std::string& value) {
            if (!value.empty()) m_fields.geometry.emplace_back(name + suffix, value);
        };
        write(" at", PlaceOf(object));
        write(" size", SizeOf(object));
        write(" style", StyleOf(object));
    }
    // Describes gradient, opacity, letter size, scale, rotation and order where they differ from the layout.
    static std::string StyleOf(const Object& object) {
        const Ref<Object> original = OriginalOf(object);
        // Without a counterpart in the layout there is nothing to compare with, so no style is
        // reported.
        if (!original) return "";
        std::vector<std::string> all;
        const Ref<Widget> current = object.Get<Widget>(), before = original->Get<Widget>();
        if (current && before) {
            if (current->gradient && (!before->gradient || !(current->gradientTop == before->gradientTop) ||
                                      !(current->gradientBottom == before->gradientBottom)))
                all.push_back(Hex(current->gradientTop) + " to " + Hex(current->gradientBottom));
            if (!current->gradient && before->gradient) all.emplace_back("one colour");
            // Small differences are ignored and the rest is rounded to tens, so an opacity of 0.54
            // reads "50% visible".
            if (std::abs(current->tint.a - before->tint.a) > 0.05f)
                all.push_back(Format("{0:0}% visible", std::round(current->tint.a * 10) * 10));
            if (current->order != before->order) all.push_back(Format("order {0}", current->order));
        }
        const Ref<Label> text = current.As<Label>(), textBefore = before.As<Label>();
        if (text && textBefore && text->size != textBefore->size) all.push_back(Format("letters {0:0}", text->size));
        const Vector3 scale = object.LocalScale(), scaleBefore = original->LocalScale();
        if (length(scale - scaleBefore) > 0.05f) all.push_back(Format("scale {0:0.0}, {1:0.0}", scale.x, scale.y));
        const float angle = object.LocalAngles().z - original->LocalAngles().z;
        // remainder brings the difference into -180 to 180, so 350 degrees counts as -10 and reads
        // "turned -10". Turns of up to 5 degrees are ignored.
        if (std::abs(std::remainder(angle, 360.f)) > 5)
            all.push_back(Format("turned {0:0}", std::round(std::remainder(angle, 360.f) / 10) * 10));
        return Join(all, ", ");
    }
    static std::string Hex(const Color& color) {
        std::string text = "#";
        // Adding 0.5 before the cut to int rounds to the nearest step: 1, 0.5, 0 becomes
        // "#FF8000". Opacity is not included.
        for (const float channel : {color.r, color.g, color.b}) text += Format("{0:X2}", int(channel * 255 + 0.5f));
        return text;
    }
    static std::string SizeOf(const Object& object) {  // returns "" if the size is unchanged or set by anchors or text
        const Ref<Object> original = OriginalOf(object);
        const Ref<Widget> current = object.Get<Widget>(), before = original ? original->Get<Widget>() : Ref<Widget>();
        if (!current || !before || object.Get<Anchors>() || current.As<Label>()) return "";
        if (current->width == before->width && current->height == before->height) return "";
        return Format("{0}x{1}", current->width, current->height);
    }
    // Returns the position of an object that the screen has moved from its place in the layout, else "".
    static std::string PlaceOf(const Object& object) {
        const Object* parent = object.ParentPointer();
        // A grid's children are left out here because LookAtRows lists their positions together.
        // Anchored objects are left out too.
        if (!parent || parent->Get<Grid>() || object.Get<Anchors>()) return "";
        const Ref<Object> original = OriginalOf(object);
        if (!original) return "";
        const Vector3 position = object.LocalPosition(), before = original->LocalPosition();
        if (length(Vector2(position - before)) < 1) return "";
        return Format("{0:0}, {1:0}", std::round(position.x), std::round(position.y));
    }
    // Finds the object's counterpart in the screen's template. It climbs recursively to the
    // nearest UIPopupPanel, takes the template named after that class, and on the way back picks
    // the child with the same name at each level. Without such a panel above, the result is null.
    static Ref<Object> OriginalOf(const Object& object) {
        if (const Ref<UIPopupPanel> screen = object.Get<UIPopupPanel>())
            return FindTemplate("UI/" + screen->Class()->name);
        const Ref<Object> parent = object.ParentPointer() ? OriginalOf(*object.ParentPointer()) : Ref<Object>();
        // The first child with the name wins, so siblings that share a name are all compared with
        // the same counterpart.
        for (int i = 0; parent && i < parent->Count(); ++i)
            if (parent->Child(i)->name == object.name) return parent->Child(i);
        return parent ? OriginalOfRow(object) : Ref<Object>();
    }
    // Returns the layout's first object with the row's component, since rows are renamed copies of such an object.
    static Ref<Object> OriginalOfRow(const Object& row) {
        const Ref<UIPopupPanel> screen = row.Above<UIPopupPanel>();
        const Ref<Object> layout = screen ? FindTemplate("UI/" + screen->Class()->name) : Ref<Object>();
        for (const Component* part : row.Parts())
            if (layout && !dynamic_cast<const Widget*>(part))
                if (const Component* original = layout->FirstBelow(*part->Class(), true)) return original->Host();
        return {};
    }
    // Describes the first MAX_ROWS rows. If there are more, counts them all.
    void LookAtRows(const std::string& name, const Object& grid) {
        std::vector<Ref<Object>> rows;  // in reading order
        for (int i = 0; i < grid.Count(); ++i)
            if (grid.Child(i)->IsActiveSelf()) rows.push_back(grid.Child(i));
        std::ranges::stable_sort(rows, {}, [](const Ref<Object>& row) {
            const Vector3 at = row->LocalPosition();
            // The negated y puts higher rows first, then x runs from left to right. Rows at (0,
            // -100), (200, 0) and (0, 0) come out as (0, 0), (200, 0), (0, -100). Rounding keeps
            // tiny offsets from mixing up a line of rows.
            return std::pair(-std::lround(at.y), std::lround(at.x));
        });
        std::string places;
        for (size_t i = 0; i < rows.size() && i < size_t(MAX_ROWS); ++i) {
            const Vector3 at = rows[i]->LocalPosition();
            places += Format("{0}{1:0}, {2:0}", i ? "; " : "", std::round(at.x), std::round(at.y));
        }
        if (rows.size() > 1) m_fields.geometry.emplace_back(name + " rows", places);
        int rowNumber = 0;
        std::map<std::string, std::string> styles;  // by style: the numbers of the rows that have it
        for (const Ref<Object>& child : rows) {
            const std::string rowName = name + "." + std::to_string(rowNumber++);
            const size_t oldCount = m_fields.lines.size(), oldGeometryCount = m_fields.geometry.size();
            std::vector<Ref<Component>> parts = child->Components();
            const auto isWidget = [](const Ref<Component>& part) { return bool(part.As<Widget>()); };
            // When a row has a component of its own besides widgets, that component describes it
            // and the widgets on the same object are dropped. A row made only of widgets keeps
            // them.
            if (!std::ranges::all_of(parts, isWidget)) std::erase_if(parts, isWidget);
            for (const Ref<Component>& part : parts) LookAtReference(rowName, part);
            const std::string rowText = JoinLines(rowName, oldCount);
            const std::string style = JoinGeometry(rowName, oldGeometryCount);
            // Rows past the limit are still read, so their objects are in places and their parts
            // count as known. The two joins above have already removed their lines and geometry.
            if (rowNumber > MAX_ROWS) continue;
            Write(rowName, rowText);
            // The number was already incremented for the row's name, hence the minus 1. Rows with
            // equal style share one entry: if rows 0 and 2 match, it is named "rows 0 2" after the
            // grid.
            if (!style.empty()) styles[style] += " " + std::to_string(rowNumber - 1);
        }
        for (const auto& [style, numbers] : styles) m_fields.geometry.emplace_back(name + " rows" + numbers, style);
        if (rowNumber > MAX_ROWS) Write(name, std::to_string(rowNumber) + " rows");
    }
    static std::string ClipText(const ClipPlayer& player) {
        std::string clipNames;
        for (const Ref<Clip>& clip : player.clips)
            if (clip && player.IsPlaying(NameOf(*clip))) clipNames += " " + NameOf(*clip);
        return clipNames.empty() ? "" : "plays" + clipNames;
    }
    // Returns the name of a sprite that differs from the layout's, else "".
    static std::string SpriteChange(const Ref<Sprite>& sprite, const char* prefix = " ") {
        const Ref<Object> original = sprite ? OriginalOf(*sprite->Host()) : Ref<Object>();
        const Ref<Sprite> originalSprite = original ? original->Get<Sprite>() : Ref<Sprite>();
        return originalSprite && originalSprite->sprite != sprite->sprite && !sprite->sprite.empty()
                   ? prefix + sprite->sprite
                   : "";
    }
    // Picks the most telling state of one object. Hidden or disabled widgets return "", so they
    // get no line. Toggles and sliders are answered first, and a slider at 0.5 with a foreground
    // changed to "red" reads "50% red".
    static std::string ReadingOf(Object& object, bool isTextRead) {
        const Ref<Widget> widget = object.Get<Widget>();
        if (widget && (!widget->IsEnabled() || widget->DrawnAlpha() <= 0)) return "";
        if (const Ref<Toggle> toggle = object.Get<Toggle>()) return toggle->IsOn() ? "on" : "off";
        if (const Ref<Slider> slider = object.Get<Slider>())
            return Format("{0:0}%{1}", std::round(slider->value * 100), SpriteChange(slider->foreground.As<Sprite>()));
        std::string reading = isTextRead ? Read(&object) : "";  // skips texts on buttons, which come from the layout
        // A disabled button replaces a text that was read before it.
        if (const Ref<Button> button = object.Get<Button>(); button && button->CurrentLook() == Button::Look::Disabled)
            return "is grey";
        const Ref<Sprite> sprite = widget.As<Sprite>();
        if (reading.empty()) reading = SpriteChange(sprite, "");  // the screen may have changed a button's sprite
        // Fill and tint are added only to a text or a changed sprite, so an element that merely
        // "is there" does not report them.
        if (reading.empty()) return IS_THERE;
        if (sprite && sprite->IsFilled()) reading += Format(" {0:0}% filled", std::round(sprite->amount * 100));
        if (widget && !(widget->tint == Color{1, 1, 1, 1})) reading += " " + Hex(widget->tint);
        return reading;
    }
    void Write(const std::string& name, std::string reading) {
        // Callers rely on this to leave out whatever has nothing to show, instead of testing for
        // it themselves.
        if (reading.empty()) return;
        // Keeps a text of several lines on a single line of the result.
        std::ranges::replace(reading, '\n', '|');
        m_fields.lines.emplace_back(name, reading);
    }

    // Owned by the caller and has to outlive the reader.
    VisibleFields& m_fields;
    bool m_isListed = false;  // the object about to be read belongs to a list, so its pictures are recorded
    std::set<std::pair<const void*, const void*>> m_knownParts;  // objects and components that are already described
};

}  // namespace

// A null or inactive screen adds nothing. Field names start with the class name, as in
// "Class.field", so several screens can share one VisibleFields.
void LookAt(const Ref<Component>& screen, VisibleFields& fields) {
    if (!screen || !screen->Host()->IsActive()) return;
    const std::string& name = screen->Class()->name;
    fields.places.emplace(name, screen->Host());
    FieldReader(fields).LookAtFields(name + ".", VariableOf(*screen));
}

// Takes the mesh name up to the first slash, or all of it if there is none, so "Car/wheel" and
// "Car/body" both count as "Car". One material with a positive _IsEnemy is enough for the enemy
// mark. Other kinds of renderer, or a missing mesh, give "", which LookAtModels skips.
static std::string ModelOf(const Renderer& renderer) {
    const auto* meshRenderer = dynamic_cast<const MeshRenderer*>(&renderer);
    const auto* skinnedRenderer = dynamic_cast<const SkinnedRenderer*>(&renderer);
    const Ref<Mesh> mesh = meshRenderer ? meshRenderer->mesh : skinnedRenderer ? skinnedRenderer->mesh : Ref<Mesh>();
    const bool isEnemy = std::ranges::any_of(renderer.materials, [](const Ref<Material>& material) {
        return material && material->values.GetFloat("_IsEnemy") > 0;
    });
    return mesh ? mesh->name.substr(0, mesh->name.find('/')) + (isEnemy ? " (enemy)" : "") : "";
}
// Returns the camera that shows this renderer to the player, or null.
static Ref<Camera> CameraOf(const Renderer& part) {
    const Ref<Stage> stage = part.Host()->Above<Stage>();
    // Models on a stage are seen through its picture, so what counts is whether that picture is
    // drawn, not whether the main camera sees them.
    if (stage) return stage->picture && stage->picture->DrawnAlpha() > 0 ? stage->camera : Ref<Camera>();
    const Ref<Camera> camera = Camera::Main();
    return camera && camera->Sees(part.WorldBounds()) ? camera : Ref<Camera>();
}
// Returns the centre and the height of the box in fifths of the picture. Idle models move less than that.
static std::string PlaceIn(const Camera& camera, const Bounds& box) {
    const Vector3 centerToTop(0, box.size.y / 2, 0), at = camera.WorldToViewport(box.center);
    const float height =
        length(camera.WorldToViewport(box.center + centerToTop) - camera.WorldToViewport(box.center - centerToTop));
    const auto toFifths = [](float share) { return std::round(share * 5); };
    // The leading space separates the numbers from the model name put in front. A centre at 0.42,
    // 0.58 and a height of 0.31 give " 2 3 2".
    return Format(" {0:0} {1:0} {2:0}", toFifths(at.x), toFifths(at.y), toFifths(height));
}

void LookAtModels(World& world, VisibleFields& fields) {
    struct Extent {
        Ref<Camera> camera;
        Bounds bounds;
    };
    std::map<std::string, std::set<std::string>> models;
    // The owner in the key keeps two riders with the same model apart, each with its own box.
    // Renderers with neither a rider nor a stage above them share one box per model and place.
    std::map<std::string, std::map<std::pair<std::string, const Object*>, Extent>> extents;  // by place, model, owner
    for (const Ref<Renderer>& renderer : world.All<Renderer>()) {
        const std::string model = ModelOf(*renderer);
        const Ref<Camera> camera = model.empty() || !renderer->IsEnabled() ? Ref<Camera>() : CameraOf(*renderer);
        if (!camera) continue;
        const Ref<UIPopupPanel> screen = renderer->Host()->Above<UIPopupPanel>();
        const Object* top = renderer->Host();
        while (top->ParentPointer()) top = top->ParentPointer();
        // Models inside a screen are listed under its class name, the others under the name of
        // their topmost object.
        const std::string place = screen ? screen->Class()->name : top->name;
        const Ref<CharacterObject> rider = renderer->Host()->Above<CharacterObject>();
        models[place].insert(model);
        if (model != "Lobby" && model != "Prefab" && place != "home") {  // skips the vehicle at home, which sways
            const Ref<Stage> stage = renderer->Host()->Above<Stage>();
            const Object* owner = rider ? rider->Host() : stage ? stage->Host() : nullptr;
            const Extent extent{camera, renderer->WorldBounds()};
            // The first renderer creates the box, and including its own bounds again changes
            // nothing. Later ones with the same key enlarge it, so the box covers the whole model.
            // The camera stays that of the first.
            extents[place].try_emplace({model, owner}, extent).first->second.bounds.Include(extent.bounds);
        }
        // Animation names are put in quotes to tell them from models in the same set. A vehicle's
        // clips are looked at only when the renderer has no rider above it.
        if (rider)
            models[place].insert("\"" + rider->LastAnim() + "\"");
        else if (const Ref<VehicleObject> vehicle = renderer->Host()->Above<VehicleObject>();
                 vehicle && vehicle->Motion)
            for (const Ref<Clip>& clip : vehicle->Motion->clips)
                if (clip && vehicle->Motion->IsPlaying(NameOf(*clip)))
                    models[place].insert(model + " \"" + NameOf(*clip) + "\"");
    }
    const auto join = [](const std::set<std::string>& all, const char* between) {
        return Join({all.begin(), all.end()}, between);
    };
    // Sets and maps are sorted, so the text does not depend on the order in which the world
    // returns its renderers.
    for (const auto& [place, all] : models) fields.lines.emplace_back(place + " models", join(all, "+"));
    for (const auto& [place, all] : extents) {
        std::set<std::string> places;
        // Collecting the finished texts in a set sorts them by content rather than by the owner's
        // address, which changes between runs. Equal models in the same fifths appear once.
        for (const auto& [model, extent] : all) places.insert(model.first + PlaceIn(*extent.camera, extent.bounds));
        fields.geometry.emplace_back(place + " models at", join(places, "; "));
    }
}
