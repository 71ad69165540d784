/*
 * Examines a screen's template in two passes and turns each doubt into a finding with a line
 * number. The first pass works on the template itself: it follows component fields and clip tracks
 * to the objects they reach, then warns of empty leaves that nothing reaches. The second pass
 * builds a stripped copy in a temporary world, steps it and measures boxes, touch hits and font
 * sizes in pixels. The first must come first, because the position check also asks which objects
 * are used. A map from copied objects to template objects carries warnings from the second pass
 * back to the file.
 */
#include "tools/checker/screens.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "core/text.h"
#include "ui/controls.h"
#include "ui/inner.h"
#include "ui/label.h"
#include "ui/layer.h"
#include "ui/layout.h"
#include "ui/texts.h"
#include "ui/touch_dispatcher.h"
#include "world/clip.h"
#include "world/clip_track.h"
#include "world/screen.h"
#include "world/world.h"

static constexpr int WIDTH = 1136, HEIGHT = 640;  // the design size; one pixel per unit
static constexpr float MIN_TOUCH_SIZE = 64;
static constexpr float MIN_TEXT_SCALE = 0.7f;  // share of the label's size; smaller text is hard to read
static constexpr float TOLERANCE = 8;          // pixels by which a label's box may extend beyond the screen

namespace {
class ScreenChecker {
public:
    ScreenChecker(const std::string& file, const TemplateBase& layout) : m_file(file), m_layout(layout) {}

    std::vector<Finding> Run() {
        for (const Ref<Object>& root : m_layout.roots) {
            CollectUsedObjects(*root);
            WarnOfUnusedObjects(*root);
        }
        CheckAppearance();
        // Moves the findings out, so a checker is good for a single run.
        return std::move(m_findings);
    }

private:
    void Warn(const Object& object, std::string text) {
        int line = 0;  // the line of a component on the object or, without one in this file, on its nearest parent
        for (const Object* at = &object; at && !line; at = at->ParentPointer())
            for (const auto& [part, number] : m_layout.componentLines)
                if (part && part->Host() == at && !line) line = number;
        m_findings.push_back({false, m_file, line, object.name + ": " + std::move(text)});
    }

    // -- visible layout

    // Lays the screen out in a separate world, with only the components for drawing, layout and touches. No game code
    // runs.
    void CheckAppearance() {
        Screen::Set(WIDTH, HEIGHT);
        World world;
        Ref<Object> screenRoot;
        // A template with one root and no Root component inside is a single screen and needs a
        // camera and a Root above it. Other templates bring their own and are copied without a
        // parent.
        const bool isScene = m_layout.roots.size() != 1 || m_layout.roots[0]->Below<Root>();
        if (!isScene) {
            const Ref<Object> camera = Object::Create("interface");
            screenRoot = Object::Create("root", camera);
            screenRoot->Add<Root>();
        }
        std::vector<Ref<Object>> copies;
        for (const Ref<Object>& root : m_layout.roots) {
            // Components are removed from an intermediate copy, so the object that enters the
            // world is made without them. The template stays whole, as its objects and component
            // lines are still needed for the warnings.
            const Ref<Object> strippedCopy = root->CopyTemplate();
            for (const Ref<Component>& part : strippedCopy->AllBelow<Component>())
                if (!IsDrawnOrTouched(*part)) part->Destroy();
            copies.push_back(strippedCopy->Copy(screenRoot));
            strippedCopy->Destroy();
            MapCopy(*copies.back(), *root);
            // A screen's root may be stored inactive, as the drafted layouts are. Without this,
            // nothing below it would be active for the cover check.
            if (!isScene) copies.back()->SetActive(true);
        }
        world.Step(0);
        world.Step(0);
        // Has to run before the hidden objects are shown: it asks the dispatcher what a touch
        // would hit, and a dialog that is hidden at first would then seem to cover the areas
        // behind it.
        for (const Ref<TouchArea>& area : world.All<TouchArea>()) CheckCover(*area);
        // The other checks include objects that are hidden at first.
        for (const auto& [copy, original] : m_originals)
            if (!copy->IsActiveSelf()) const_cast<Object*>(copy)->SetActive(true);
        world.Step(0);
        world.Step(0);
        for (const Ref<TouchArea>& area : world.All<TouchArea>()) CheckTouchSize(*area);
        for (const Ref<Widget>& widget : world.All<Widget>()) CheckPosition(*widget);
        CheckTexts(world);
        // The keys are raw pointers to objects of the local world, which ends with this method.
        m_originals.clear();
    }
    // Derived types pass too. ClipPlayer is not in the list, so the copy is measured as laid out,
    // without animation.
    static bool IsDrawnOrTouched(const Component& part) {
        const Type& type = TypeOf(part);
        for (const Type* kind : {&TypeOf<Widget>(), &TypeOf<DrawLayer>(), &TypeOf<Anchors>(), &TypeOf<Grid>(),
                                 &TypeOf<TouchArea>(), &TypeOf<Button>()})
            if (type.Is(*kind)) return true;
        return false;
    }
    // Pairs both trees by child index. This works because stripping removes components but no
    // objects, so copy and original have the same children in the same order.
    void MapCopy(const Object& copy, const Object& original) {
        m_originals[&copy] = &original;
        for (int i = 0; i < copy.Count(); ++i) MapCopy(*copy.Child(i), *original.Child(i));
    }
    // Objects without an original, such as the added camera and root, are passed over, since the
    // file has no line for them.
    void WarnOfOriginal(const Object& copy, std::string text) {
        if (const auto found = m_originals.find(&copy); found != m_originals.end())
            Warn(*found->second, std::move(text));
    }

    static Rect ScreenRect(const Object& object, const Rect& box) {  // pixels
        // Converts two opposite corners, then orders them, as a mirrored object or axis can swap
        // them. Corners (300, 200) and (240, 260) give x 240, y 200, width 60 and height 60.
        const Vector2 a = InterfaceToPixel(object.ToWorld({box.x, box.y, 0})),
                      b = InterfaceToPixel(object.ToWorld({box.x + box.width, box.y + box.height, 0}));
        return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
    }

    void CheckTouchSize(const TouchArea& area) {
        const Rect box = ScreenRect(*area.Host(), area.LocalRect());
        // Half a pixel of slack matches the rounding in the message: 63.6 would be printed as 64
        // and passes, 63.4 is reported as 63.
        if (box.width < MIN_TOUCH_SIZE - 0.5f || box.height < MIN_TOUCH_SIZE - 0.5f)
            WarnOfOriginal(*area.Host(), Format("its touch area is only {0:0} by {1:0}", box.width, box.height));
    }

    // Warns if a much larger area covers this one. Areas of similar size are probably never shown together.
    void CheckCover(const TouchArea& area) {
        const Rect box = ScreenRect(*area.Host(), area.LocalRect());
        Ref<TouchArea> coveringArea;
        // Probes nine points. A single point that is off the screen, clipped, free or taken by a
        // smaller rival ends the check without a warning.
        for (const float x : {0.1f, 0.5f, 0.9f})
            for (const float y : {0.1f, 0.5f, 0.9f}) {
                const Vector2 pixel{box.x + box.width * x, box.y + box.height * y};
                if (!Rect{0, 0, WIDTH, HEIGHT}.Contains(pixel) || !IsUnclipped(*area.Host(), PixelToInterface(pixel)))
                    return;
                coveringArea = InterfaceState::Get()->dispatcher->HitAt(pixel).area;
                if (!coveringArea || &*coveringArea == &area) return;
                const Rect coveringBox = ScreenRect(*coveringArea->Host(), coveringArea->LocalRect());
                // An area of 100 by 50 counts as covered if the one above it has at least 20000
                // square pixels.
                if (coveringBox.width * coveringBox.height < 4 * box.width * box.height) return;
            }
        // Different areas may cover different points; the one named is that at the last point,
        // near the far corner.
        WarnOfOriginal(*area.Host(), "is covered by " + coveringArea->Host()->name);
    }

    // Warns if a label's box, the centre of a touchable widget, or all of another used one is outside the design size.
    void CheckPosition(const Widget& widget) {
        const Object& object = *widget.Host();
        const Label* label = object.Get<Label>() ? &*object.Get<Label>() : nullptr;
        const auto original = m_originals.find(&object);
        // The used objects are those of the template, so the copy must first be translated to its
        // original.
        const bool isUsed =
            object.Get<TouchArea>() || (original != m_originals.end() && m_usedObjects.contains(original->second));
        if ((!label && !isUsed) || (label && label->text.empty())) return;
        for (const Object* parent = &object; parent; parent = parent->ParentPointer())
            if (const Ref<DrawLayer> layer = parent->Get<DrawLayer>(); layer && layer->clips)
                return;  // can be scrolled into view
        const Rect box = ScreenRect(object, widget.LocalRect());
        const Vector2 middle{box.x + box.width / 2, box.y + box.height / 2};
        const Vector2 halfSize = Vector2(box.width, box.height) / 2.f;
        // The middle must keep this distance from the edges. A label 200 wide gets 92, so its
        // middle may lie from 92 to 1044. A touchable widget gets 0. Another widget 100 wide gets
        // -50, so it is reported once its whole box is outside.
        const Vector2 margin = label ? halfSize - TOLERANCE : object.Get<TouchArea>() ? Vector2(0) : -halfSize;
        // The message counts from the centre of the screen: a middle at pixel (1200, 320) is shown
        // as (632, 0).
        if (middle.x < margin.x || middle.x > WIDTH - margin.x || middle.y < margin.y || middle.y > HEIGHT - margin.y)
            WarnOfOriginal(object, Format("lies outside the screen, at ({0:0}, {1:0})", middle.x - WIDTH / 2,
                                          middle.y - HEIGHT / 2));
    }

    void CheckTexts(World& world) {
        // The language is shared state outside this world, so it is put back after the loop.
        const std::string oldLanguage = Texts::Language();
        std::set<const Label*> reportedLabels;
        for (const std::string& language : Texts::Languages()) {
            (void)Texts::SetLanguage(language);
            for (const Ref<Label>& label : world.All<Label>()) {
                if (label->text.empty() || label->ShownFontSize() >= label->size * MIN_TEXT_SCALE) continue;
                // Reports a label once, for the first language in which it shrinks too far.
                if (reportedLabels.insert(&*label).second)
                    WarnOfOriginal(*label->Host(),
                                   "\"" + label->text + "\" is too long for its box (" + language + ")");
            }
        }
        (void)Texts::SetLanguage(oldLanguage);
    }

    // -- unused objects
    void CollectUsedObjects(const Object& root) {
        for (const Ref<Component>& part : root.AllBelow<Component>()) {
            const Variable component = VariableOf(*part);
            for (const Field& field : component.type->fields)
                CollectTargets({field.type, static_cast<char*>(component.data) + field.offset});
        }
        // Clips name their targets by path instead of holding references, so the fields alone
        // would miss them.
        for (const Ref<ClipPlayer>& player : root.AllBelow<ClipPlayer>())
            for (const Ref<Clip>& clip : player->clips)
                if (clip)
                    for (const ClipTrack& track : clip->tracks) {
                        // An empty path means the player's own object. A name that is not found
                        // leaves null, and the track is skipped. Objects passed on the way are not
                        // marked.
                        Ref<Object> object = player->Host();
                        for (const std::string& name : track.path)
                            if (object) object = object->Find(name);
                        if (object) m_usedObjects.insert(&*object);
                    }
    }
    // Descends into records and list items but doesn't follow references, so objects that refer to
    // each other cause no endless recursion. A reference to a component marks its host.
    void CollectTargets(const Variable& value) {
        const Type& type = value.type->Ready();
        if (type.kind == ETypeKind::Reference) {
            Tracked* target =
                type.refersToObject || type.refersToComponent ? static_cast<AnyRef*>(value.data)->Target() : nullptr;
            if (target)
                m_usedObjects.insert(type.refersToComponent ? static_cast<Component*>(target)->Host()
                                                            : static_cast<Object*>(target));
        } else if (type.kind == ETypeKind::Record) {
            for (const Field& field : type.fields)
                CollectTargets({field.type, static_cast<char*>(value.data) + field.offset});
        } else if (type.kind == ETypeKind::List) {
            for (std::size_t i = 0; i < type.count(value.data); ++i)
                CollectTargets({type.item, type.at(value.data, i)});
        }
    }
    void WarnOfUnusedObjects(const Object& object) {
        // If a field refers to an object without components, its children count as used: code accesses them by index.
        const Object* group = object.ParentPointer();
        const bool isInUsedGroup = group && group->Parts().empty() && m_usedObjects.contains(group);
        // Objects with children or components are exempt, since they can group or draw without
        // being referred to.
        if (object.Count() == 0 && object.Components().empty() && !isInUsedGroup && !m_usedObjects.contains(&object))
            Warn(object, "is not used by any component or clip");
        for (int i = 0; i < object.Count(); ++i) WarnOfUnusedObjects(*object.Child(i));
    }

    // Both references must outlive the checker; CheckScreen uses it within one expression.
    const std::string& m_file;
    const TemplateBase& m_layout;
    // Holds objects of the template, not their copies.
    std::set<const Object*> m_usedObjects;
    std::map<const Object*, const Object*> m_originals;  // original of each copy
    std::vector<Finding> m_findings;
};
}  // namespace

std::vector<Finding> CheckScreen(const std::string& file, const TemplateBase& layout) {
    return ScreenChecker(file, layout).Run();
}
