/*
 * Operates the interface like a user and reads back what it shows. TouchSimulator feeds events to
 * Input and steps the world by a sixtieth of a second after each, so that the interface can react.
 * PixelOf and ObjectAt translate between objects and pixels, while FindByField, Read and Describe
 * find objects and turn widgets into text. A step runs the whole world, so objects may move or
 * vanish during it.
 */
#include "ui/testing.h"

#include <algorithm>

#include "core/flag.h"
#include "core/text.h"
#include "device/input.h"
#include "ui/controls.h"
#include "ui/inner.h"
#include "ui/label.h"
#include "ui/scroll_view.h"
#include "ui/sprite.h"
#include "ui/stage.h"
#include "ui/touch_dispatcher.h"
#include "world/world.h"

static constexpr float FRAME_SECONDS = 1 / 60.f, MAX_WAIT_SECONDS = 0.7f;
using Kind = InputEvent::Kind;

// -- touches and keys
TouchSimulator::TouchSimulator() {
    // Each simulator has its own ID, so several can act as separate fingers at once.
    static int64_t s_lastTouchID = 1 << 20;
    m_touchID = ++s_lastTouchID;
}
TouchSimulator::~TouchSimulator() {
    // Ends an unfinished touch with Cancel instead of Up, and without a step of its own.
    if (m_isDown) Input::Feed({Kind::Cancel, m_touchID, m_touchedPixel, {}, {}});
}

static void Step() { World::Current().Step(FRAME_SECONDS); }

void TouchSimulator::Touch(Vector2 pixel) {
    if (m_isDown) Release();
    m_isDown = true;
    m_touchedPixel = pixel;
    Input::Feed({Kind::Down, m_touchID, pixel, {}, {}});
    Step();
}
void TouchSimulator::MoveTo(Vector2 pixel) {
    m_touchedPixel = pixel;
    Input::Feed({Kind::Move, m_touchID, pixel, {}, {}});
    Step();
}
void TouchSimulator::Release() {
    if (!m_isDown) return;
    m_isDown = false;
    Input::Feed({Kind::Up, m_touchID, m_touchedPixel, {}, {}});
    Step();
}

bool TouchSimulator::Hold(const Ref<Object>& object) {
    if (!object) return false;
    const TouchDispatcher& dispatcher = *InterfaceState::Get()->dispatcher;
    // Waits only if the object's own touch area would be hit; a covered object is touched at once.
    // The object is checked each time because a step may destroy it.
    const auto isTooNew = [&] {
        const Ref<TouchArea> area = object ? dispatcher.HitAt(PixelOf(object)).area : Ref<TouchArea>();
        return area && area->Host() == object && dispatcher.IsTooNew(area, PixelOf(object));
    };
    for (float seconds = 0; seconds < MAX_WAIT_SECONDS && isTooNew(); seconds += FRAME_SECONDS) Step();
    if (!object) return false;
    // Position and visibility are read after the wait, since the object may have moved, but before
    // the touch, which may hide it.
    Vector2 pixel = PixelOf(object);
    bool wasShown = object->IsActive();
    Touch(pixel);
    // Finds the new touch by its phase and starting pixel, then asks the dispatcher who received
    // it.
    for (const ::Touch& touch : Input::Touches())
        if (touch.State == ::Touch::Phase::Began && touch.Start == pixel)
            return wasShown && InterfaceState::Get()->dispatcher->ReceiverOf(touch.ID) == object;
    return false;
}
bool TouchSimulator::Tap(const Ref<Object>& object) {
    bool isReceived = Hold(object);
    // Runs even if Hold failed, so that no touch stays down.
    Release();
    return isReceived;
}

void TouchSimulator::Swipe(Vector2 from, Vector2 to, float seconds) {
    Touch(from);
    // Half a second makes 30 moves. At least one is made, so a swipe of 0 seconds still reaches
    // `to`.
    int frames = std::max(int(std::lround(seconds / FRAME_SECONDS)), 1);
    for (int i = 1; i <= frames; ++i) MoveTo(from + (to - from) * (float(i) / float(frames)));
    Release();
}

void TouchSimulator::Type(std::string_view utf8) {
    Input::Feed({Kind::Text, -1, {}, {}, std::string(utf8)});
    Step();
}
void TouchSimulator::PressKey(Key key) {
    Input::Feed({Kind::KeyDown, -1, {}, key, {}});
    // This step keeps the key down for one frame before it is released.
    Step();
    Input::Feed({Kind::KeyUp, -1, {}, key, {}});
    Step();
}
void TouchSimulator::Wait(float seconds) {
    for (int frames = int(std::lround(seconds / FRAME_SECONDS)); frames > 0; --frames) Step();
}

Vector2 PixelOf(const Ref<Object>& object) {
    if (!object) return {};
    if (Ref<TouchArea> area = object->Get<TouchArea>()) return CenterOf(*area);
    Rect box = WidgetBounds(object, object);
    return InterfaceToPixel(object->ToWorld({box.x + box.width / 2, box.y + box.height / 2, 0}));
}

Ref<Object> ObjectAt(Vector2 pixel) {
    const TouchDispatcher::Hit hit = InterfaceState::Get()->dispatcher->HitAt(pixel);
    return hit.area ? hit.area->Host() : hit.view ? hit.view->Host() : Ref<Object>();
}

// -- reading the screen
bool IsOnScreen(const Widget& widget) {
    const Vector2 end(Screen::Width(), Screen::Height());
    // Starts from the opposite screen edges, so a widget entirely to the right leaves `low.x` at
    // the screen's width and fails the test below.
    Vector2 low = end, high(0);
    for (const Vector3& corner : widget.Corners()) {
        const Vector2 pixel = InterfaceToPixel(corner);
        low = min(low, pixel), high = max(high, pixel);
    }
    return high.x > 0 && high.y > 0 && low.x < end.x && low.y < end.y;
}

Ref<Object> FindByField(const Ref<Component>& screen, std::string_view path) {
    if (!screen) return {};
    // Tries ever longer beginnings, because a variable's name may contain dots itself: for
    // “a.b.c”, first “a”, then “a.b”, then all. The first one that holds a reference is followed,
    // and the rest of the path is looked up there.
    for (size_t dot = path.find('.');; dot = path.find('.', dot + 1)) {  // the path may lead through other components
        const Value value = VariableOf(*screen).Find(path.substr(0, dot)).Get();
        if (const Ref<Tracked>* target = value.GetIf<Ref<Tracked>>()) {
            const Ref<Component> part = target->As<Component>();
            if (dot != path.npos) return FindByField(part, path.substr(dot + 1));
            return part ? part->Host() : target->As<Object>();
        }
        if (dot == path.npos) return {};
    }
}

static std::string ReadComponent(Component& part) {
    if (auto* label = dynamic_cast<Label*>(&part)) return label->codes ? WithoutCodes(label->text) : label->text;
    if (auto* input = dynamic_cast<TextInput*>(&part)) return input->text;
    if (auto* slider = dynamic_cast<Slider*>(&part)) return Format("{0}", slider->value);
    if (auto* sprite = dynamic_cast<Sprite*>(&part)) return sprite->sprite;
    if (auto* picture = dynamic_cast<Picture*>(&part)) return picture->texture ? picture->texture->name : "";
    return {};
}

// Prefers components of the object itself, then the first label below it, then the first picture.
std::string Read(const Ref<Object>& object) {
    if (!object) return {};
    std::vector<Ref<Component>> parts = object->Components();
    std::stable_sort(parts.begin(), parts.end(), [](const Ref<Component>& a, const Ref<Component>& b) {
        return !a.As<Widget>() && b.As<Widget>();  // reads a slider's value before the picture on the same object
    });
    for (const Ref<Component>& part : parts)
        if (std::string text = ReadComponent(*part); !text.empty()) return text;
    // The first label shown below decides, even if its text is empty; pictures are tried only
    // without any label.
    if (Ref<Label> label = object->Below<Label>(ONLY_SHOWN)) return ReadComponent(*label);
    for (const Ref<Widget>& widget : object->AllBelow<Widget>(ONLY_SHOWN))
        if (std::string text = ReadComponent(*widget); !text.empty()) return text;
    return {};
}

static std::string PathOf(const Object& object, const Object& from) {
    if (&object == &from) return ".";
    std::string path = object.name;
    for (const Object* at = object.ParentPointer(); at && at != &from; at = at->ParentPointer())
        path = at->name + "/" + path;
    return path;
}

static bool HasVisiblePart(const Widget& widget) {
    auto corners = widget.Corners();
    // Corners 0 and 2 lie opposite each other, so they span the box of an upright widget.
    Vector2 low = min(Vector2(corners[0]), Vector2(corners[2])), high = max(Vector2(corners[0]), Vector2(corners[2]));
    auto clipTo = [&](const DrawLayer& layer) {
        auto window = layer.Corners();
        low = max(low, min(Vector2(window[0]), Vector2(window[2])));
        high = min(high, max(Vector2(window[0]), Vector2(window[2])));
    };
    // Each clipping layer from the widget's object upward narrows the box. If nothing is left,
    // `low` is no longer below `high` and the result is false.
    for (const Object* at = widget.Host(); at; at = at->ParentPointer())
        if (Ref<DrawLayer> layer = at->Get<DrawLayer>(); layer && layer->clips) clipTo(*layer);
    // Using its negative as the opposite corner takes the interface's origin to be the middle of
    // the screen.
    Vector2 screenCorner(PixelToInterface({Screen::Width(), Screen::Height()}));
    return low.x < std::min(high.x, screenCorner.x) && low.y < std::min(high.y, screenCorner.y) &&
           high.x > -screenCorner.x && high.y > -screenCorner.y;
}

std::string Describe(const Ref<Object>& object) {
    std::string out;
    if (!object) return out;
    for (const Ref<Widget>& widget : object->AllBelow<Widget>(ONLY_SHOWN)) {
        std::string text = ReadComponent(*widget);
        // Widgets without readable content, such as a Block, are left out because their text is
        // empty.
        bool isSeen = widget->IsEnabled() && !text.empty() && widget->DrawnAlpha() > 0 && HasVisiblePart(*widget);
        if (!isSeen) continue;
        Color tint = Tint(widget->tint, widget->Shade());
        // Adding 0.5 rounds to the nearest step: 0.5 becomes 128, written as 80.
        auto toHex = [](float v) { return Format("{0:X2}", int(std::clamp(v, 0.f, 1.f) * 255 + 0.5f)); };
        out += PathOf(*widget->Host(), *object) + " " + widget->Class()->name + " \"" + text + "\" #" + toHex(tint.r) +
               toHex(tint.g) + toHex(tint.b) + toHex(widget->DrawnAlpha() * widget->Shade().a) + "\n";
    }
    return out;
}
