// Records what changes on the screen (texts, pictures, gauges, colours) and which animation clips play.
//
//     own's bar 500>408 #>F00 at 0.2 s            (the colour changes from white, which is left out, to red)
//     m_ready Banner (0.0 1.5 3.0×0.8) alpha 0.5  (new: place and size in 1/20 of the screen's height)
//     m_buttons.count x3>x2
//     own's shake plays IngameShake
#pragma once
#include <functional>
#include <map>
#include <regex>
#include <set>
#include <unordered_map>

#include "core/text.h"
#include "game/battle/camera/camera_manager.h"
#include "game/rules/geometry.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "world/clip.h"
#include "world/world.h"

// Events are listed below their heading, one per line.
inline constexpr const char* NEXT_EVENT = "\n    ";

// Begin takes the visible widgets as the original state. After that, Look samples the widgets,
// TrackMotion follows clips and camera, and Changes sums both up without resetting anything. A
// widget keeps its history after it has vanished.
class ScreenReadings {
public:
    using NameFinder = std::function<std::string(const Object&)>;
    using AnchorFinder = std::function<const Object*(const Object&)>;  // the object with which a widget moves, or null
    ScreenReadings(World& world, NameFinder nameOf, AnchorFinder anchorOf)
        : m_world(world), m_nameOf(std::move(nameOf)), m_anchorOf(std::move(anchorOf)) {}

    // Look and TrackMotion run once to learn what is already visible and playing. The clip log
    // must be cleared afterwards, or clips that were running already would count as started.
    // m_begin is set after Look, so the first readings have times counted from an earlier start;
    // Describe prints only the times of later ones.
    void Begin() {
        m_histories.clear(), m_clipLog.clear(), m_clips.clear();
        Look();
        for (auto& [widget, history] : m_histories) history.isOriginal = true;
        TrackMotion();
        m_clipLog.clear();
        m_largestTurn = {}, m_begin = m_world.clock.now;
        if (const Ref<Object> view = ViewObject()) m_firstAngles = view->LocalAngles();
    }
    void Look() {
        m_lastLook = m_world.clock.now;
        for (const Ref<Widget>& widget : m_world.All<Widget>()) {
            if (widget->DrawnAlpha() <= 0) continue;
            History& history = m_histories[widget];
            if (history.name.empty()) history.name = NameOf(*widget->Host());
            // Must be asked before the reading is added, since an empty list is what marks a
            // widget seen for the first time.
            const bool isNew = history.readings.empty();
            const Reading reading = ReadingOf(*widget);
            // Adds a reading only if it differs from the last one, so readings.size() - 1 is the
            // number of changes.
            if (history.readings.empty() || !(history.readings.back() == reading)) history.readings.push_back(reading);
            // Stores the new box and compares its middle with the old one. At the first sight the
            // old middle is (0, 0), so isMoving may be true; isFlying in Describe therefore also
            // asks HasMoved.
            const Vector2 oldMiddle = std::exchange(history.last, BoxOf(*widget)).middle;
            history.isMoving = distance(oldMiddle, history.last.middle) > 0.01f;
            history.lastSeen = m_world.clock.now;
            if (isNew) history.first = history.last;
            if (history.last.size.x >= history.largest.size.x) history.largest = history.last;
            history.lastAlpha = widget->DrawnAlpha();
            if (isNew) history.firstAlpha = history.lastAlpha;
            history.alpha = std::max(history.alpha, history.lastAlpha);
        }
    }
    void TrackMotion() {  // call it each frame, since it also records clips that are interrupted
        // m_largestTurn keeps the greatest deviation on each axis, so a swing that returns to its
        // start is still reported.
        if (const Ref<Object> view = ViewObject())
            for (int axis = 0; axis < 3; ++axis)
                m_largestTurn[axis] = std::max(
                    m_largestTurn[axis], std::abs(Utility::HalfAngle(view->LocalAngles()[axis] - m_firstAngles[axis])));
        PlayingClips playingClips;
        for (const Ref<ClipPlayer>& player : m_world.All<ClipPlayer>())
            for (const Ref<Clip>& clip : player->clips) {
                if (!clip) continue;
                const std::string name = clip->name.substr(clip->name.rfind('/') + 1);
                const Ref<ClipState> state = player->State(name);
                if (!state || !state->IsPlaying()) continue;
                // Clips without a length count as endless too, which also avoids a division by 0
                // below.
                const bool isEndless = state->isLooping || clip->length <= 0;
                playingClips[player][name] = isEndless ? -1 : state->time / clip->length;
                // Compares with the clips of the previous call, so a clip is logged when it
                // starts. m_clips is replaced as a whole at the end.
                if (!m_clips[player].contains(name)) m_clipLog.insert(m_nameOf(*player->Host()) + " plays " + name);
            }
        for (const auto& [player, clips] : m_clips)
            for (const auto& [name, share] : clips) {
                // A clip of which more than 90% was played has ended normally. Before that, its
                // end is logged in steps of ten: at a share of 0.47 floor gives 4, printed as "at
                // 40%". Endless clips have the share -1 and are logged without one.
                if (!player || playingClips[player].contains(name) || share > 0.9f) continue;
                m_clipLog.insert(m_nameOf(*player->Host()) + " ends " + name +
                                 (share < 0 ? "" : Format(" at {0:0}0%", std::floor(share * 10))));
            }
        m_clips = std::move(playingClips);
    }
    // Collects the lines in a set, since the order of m_histories is arbitrary: the text comes out
    // sorted, and equal lines of several widgets appear once.
    std::string Changes() const {
        std::set<std::string> all = m_clipLog;
        for (const auto& [widget, history] : m_histories) {
            if (history.isOriginal && history.readings.size() == 1 && !history.HasNewBox() && !history.HasFaded())
                continue;
            if (const std::string change = Describe(history); !change.empty()) all.insert(history.name + change);
        }
        const std::pair<const char*, float> swings[] = {
            {"nods", m_largestTurn.x}, {"turns", m_largestTurn.y}, {"rolls", m_largestTurn.z}};
        for (const auto& [how, degrees] : swings)
            if (degrees > 0.5f) all.insert(Format("the camera {0} {1:n0}°", how, degrees));
        std::string text;
        for (const std::string& event : all) text += NEXT_EVENT + event;
        return text;
    }

    // Returns all visible widgets.
    std::string Inventory() const {
        // Describes each widget by a History made of its last reading alone. isOriginal stays
        // false there, so that Describe writes everything out and not only changes. Call it soon
        // after Begin, since m_histories also keeps widgets that have vanished.
        std::set<std::string> all;
        for (const auto& [widget, history] : m_histories)
            all.insert(history.name + Describe({.readings = {history.readings.back()},
                                                .alpha = history.alpha,
                                                .largest = history.last,
                                                .lastSeen = history.lastSeen}));
        std::string text;
        for (const std::string& event : all) text += NEXT_EVENT + event;
        return text;
    }

private:
    using PlayingClips = std::unordered_map<Ref<ClipPlayer>, std::map<std::string, float>>;
    struct Reading {
        std::string text, colour, style;  // style: size and alignment of a text
        int angle = 0;                    // degrees
        float number = 0;                 // replaced by "#" in the text
        double at = 0;                    // seconds since Begin
        // Leaves out at, since otherwise each look would add a reading, and style, which Describe
        // prints only from the first reading.
        bool operator==(const Reading& other) const {
            return text == other.text && colour == other.colour && angle == other.angle && number == other.number;
        }
    };
    struct Box {
        Vector2 middle{0}, size{0};
        std::string Text() const {
            return Format(" ({0:0.0} {1:0.0} {2:0.0}×{3:0.0})", middle.x, middle.y, size.x, size.y);
        }
    };
    struct History {
        std::string name;
        std::vector<Reading> readings;  // in the order in which they were seen
        float alpha = 0;                // the largest
        float firstAlpha = 0, lastAlpha = 0;
        Box first, last, largest;  // relative to the anchor
        double lastSeen = 0;       // game time when it was last visible
        bool isOriginal = false;   // was visible at the beginning
        bool isMoving = false;     // when it was last visible

        bool HasMoved() const { return distance(first.middle, last.middle) > 1; }
        bool HasNewBox() const { return HasMoved() || distance(first.size, last.size) > 1; }
        bool HasFaded() const { return std::abs(firstAlpha - lastAlpha) > 0.2f; }
    };
    Box BoxOf(const Widget& widget) const {
        // Corners 0 and 2 lie opposite each other, so half their sum is the middle. Subtracting
        // the anchor's position keeps a widget that only follows its anchor from counting as
        // moved.
        const auto corners = widget.Corners();
        const Object* anchor = m_anchorOf(*widget.Host());
        const Vector3 from = anchor ? anchor->Position() : Vector3(0);
        constexpr float STEPS_PER_UNIT = 10;  // the screen is 2 units high
        return {Vector2((corners[0] + corners[2]) * 0.5f - from) * STEPS_PER_UNIT,
                Vector2(distance(corners[0], corners[3]), distance(corners[0], corners[1])) * STEPS_PER_UNIT};
    }
    static Ref<Object> ViewObject() {
        const Ref<CameraManager> view = CameraManager::Instance_noneCreate();
        return view ? view->CamTrans() : Ref<Object>();
    }
    // True if the picture's proportions aren't those of its texture.
    static bool IsDistorted(const Picture& picture) {
        // Compares the two ratios by cross-multiplication, with a tolerance of 10%. A texture of
        // 200×100 shown at 100×50 gives 10000 and 10000; shown at 100×100 it gives 20000 and 10000
        // and is distorted.
        const float width = float(picture.texture->Width() * picture.height),
                    height = float(picture.texture->Height() * picture.width);
        return width > 1.1f * height || height > 1.1f * width;
    }
    // Adds an owner's name to some names, as in "m_reloadSprite.icon".
    std::string NameOf(const Object& object) const {
        const std::string name = m_nameOf(object);
        // A name with an apostrophe or a leading "m_" is kept as it is. For the others, the
        // nearest owner named "m_..." or "row" comes in front.
        if (name.find('\'') != std::string::npos || name.starts_with("m_")) return name;
        for (const Object* at = object.Owner(); at; at = at->Owner())
            if (at->name.starts_with("m_") || at->name == "row") return m_nameOf(*at) + "." + name;
        return name;
    }
    Reading ReadingOf(const Widget& widget) const {
        Reading reading{.at = m_world.clock.now - m_begin};
        if (const auto* label = dynamic_cast<const Label*>(&widget)) {
            reading.text = WithoutCodes(label->text);
            reading.style = Format(" size {0:0}", label->size);
            if (label->align != Pivot::Center) reading.style += " " + ::NameOf(label->align);
        }
        if (const auto* picture = dynamic_cast<const Picture*>(&widget))
            reading.text = picture->texture ? picture->texture->name.substr(picture->texture->name.rfind('/') + 1) +
                                                  (IsDistorted(*picture) ? " (distorted)" : "")
                                            : "";
        if (const auto* sprite = dynamic_cast<const Sprite*>(&widget)) {
            reading.text = sprite->sprite;
            // Rounded to 5%: an amount of 0.47 gives 9.4, then 9 and 45%. Tiny changes of a gauge
            // thus add no reading.
            if (sprite->IsFilled()) reading.text += Format(" {0:0}%", std::round(sprite->amount * 20) * 5);
        }
        std::ranges::replace(reading.text, '\n', '|');
        // Nearly white stays empty, and Describe leaves it out. Otherwise each part becomes one
        // hex digit: 1, 0.5 and 0 give "F80", as 0.5 * 15 is rounded to 8.
        if (!(widget.tint.r > 0.98f && widget.tint.g > 0.98f && widget.tint.b > 0.98f))
            for (const float part : {widget.tint.r, widget.tint.g, widget.tint.b})
                reading.colour += "0123456789ABCDEF"[std::lround(std::clamp(part, 0.f, 1.f) * 15)];
        const auto corners = widget.Corners();
        // Takes the direction from corner 0 to corner 3 to the nearest 45 degrees, so that 20°
        // counts as 0 and 30° as 45.
        const Vector3 edge = corners[3] - corners[0];
        reading.angle = int(std::lround(glm::degrees(std::atan2(edge.y, edge.x)) / 45)) * 45;
        static const std::regex clock("[0-9]+:[0-9]+");
        // Must come before the number is cut out; otherwise a running clock would add a reading
        // with each change.
        if (std::regex_match(reading.text, clock)) reading.text = "a time";
        if (widget.Host()->name == "labelPID") reading.text = "an ID";  // differs in each run
        // Only the first run of digits becomes the number: "12/30" is stored as "#/30" with 12, so
        // Describe can recognise a series by its equal text.
        if (const size_t at = reading.text.find_first_of("0123456789"); at != std::string::npos) {
            size_t end = at;
            while (end < reading.text.size() && std::isdigit(reading.text[end])) ++end;
            reading.number = std::stof(reading.text.substr(at, end - at));
            reading.text.replace(at, end - at, "#");
        }
        return reading;
    }
    // Describes the readings in their order, but shortens long series, such as numbers that only rise or fall.
    std::string Describe(const History& history) const {
        const std::vector<Reading>& all = history.readings;
        const bool isOriginal = history.isOriginal;
        static constexpr size_t MAX_TEXTS = 4;
        std::vector<std::string> texts;
        const auto add = [&](const Reading& reading) {
            std::string text = reading.text;
            if (const size_t at = text.find('#'); at != std::string::npos)
                text.replace(at, 1, Format("{0:0}", reading.number));
            if (texts.empty() || texts.back() != text) texts.push_back(text);
        };
        for (size_t i = 0; i < all.size(); ++i) {
            // Drops a number between two others of the same text if the series keeps its
            // direction: 500, 460, 408 gives (-40) * (-52) >= 0 and leaves 500>408. With 500, 408,
            // 450 the product is negative and all three stay.
            const bool isIntermediate = i > 0 && i + 1 < all.size() && all[i - 1].text == all[i].text &&
                                        all[i + 1].text == all[i].text &&
                                        (all[i].number - all[i - 1].number) * (all[i + 1].number - all[i].number) >= 0;
            if (!isIntermediate) add(all[i]);
        }
        if (texts.size() > MAX_TEXTS) texts = {texts.front(), "..", texts.back()};
        std::string text;
        if (!isOriginal || texts.size() > 1)
            for (const std::string& next : texts) text += (text.empty() ? " " : ">") + next;
        if (text == " ") text.clear();
        if (all.front().colour != all.back().colour)
            text += " #" + all.front().colour + ">" + all.back().colour;
        else if (!isOriginal && !all.front().colour.empty())
            text += " #" + all.front().colour;
        if (!isOriginal) text += all.front().style;
        if (!isOriginal && all.front().angle) text += Format(" at {0}°", all.front().angle);
        // A widget that has moved and was still moving, or had vanished before the last look, gets
        // " flies" in place of a box that would depend on the moment.
        const bool isFlying = (history.isMoving || history.lastSeen < m_lastLook) && history.HasMoved();
        if (!isOriginal) text += isFlying ? " flies" : history.largest.Text();
        if (!isOriginal && history.alpha < 0.95f) text += Format(" alpha {0:0.0}", history.alpha);
        if (isOriginal && history.HasNewBox()) text += history.first.Text() + " >" + history.last.Text();
        if (isOriginal && history.HasFaded())
            text += Format(" alpha {0:0.0}>{1:0.0}", history.firstAlpha, history.lastAlpha);
        // all[1] is the first change, since all[0] is the state at the first look.
        if (all.size() > 1) text += Format(" at {0:0.0} s", all[1].at);
        if (all.size() > 2) text += Format(" to {0:0.0} s", all.back().at);
        return text;
    }

    World& m_world;
    Vector3 m_firstAngles{0}, m_largestTurn{0};  // the camera's first angles, and the largest change from them
    double m_begin = 0, m_lastLook = 0;          // game times of Begin and of the last Look
    NameFinder m_nameOf;
    AnchorFinder m_anchorOf;
    std::unordered_map<Ref<Widget>, History> m_histories;
    PlayingClips m_clips;  // share of each clip that has been played, -1 for endless clips
    std::set<std::string> m_clipLog;
};
