// Records what changes on the screen (texts, pictures, gauges, colours) and which animation clips play.
//
//     enemy's bar 100%>80% #>F00          (the colour changes from white, which is left out, to red)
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

class Readings {
public:
    using NameFunction = std::function<std::string(const Object&)>;
    Readings(World& world, NameFunction naming) : m_world(world), m_nameOf(std::move(naming)) {}

    void Begin() {
        m_histories.clear(), m_events.clear(), m_playing.clear();
        ReadWidgets();
        for (auto& [widget, history] : m_histories) history.isKnown = true;
        ReadClips();
        m_events.clear();
        m_swing = {};
        if (const Ref<Object> view = ViewObject()) m_firstAngles = view->LocalAngles();
    }
    void ReadWidgets() {
        for (const Ref<Widget>& widget : m_world.All<Widget>()) {
            if (widget->DrawnAlpha() <= 0) continue;
            History& history = m_histories[widget];
            if (history.name.empty()) history.name = NameOf(*widget->Host());
            const Reading reading = ReadingOf(*widget);
            if (history.readings.empty() || !(history.readings.back() == reading)) history.readings.push_back(reading);
        }
    }
    void ReadClips() {  // call it each frame, since it also records clips that are interrupted
        if (const Ref<Object> view = ViewObject())
            for (int axis = 0; axis < 3; ++axis)
                m_swing[axis] = std::max(m_swing[axis],
                                         std::abs(Utility::HalfAngle(view->LocalAngles()[axis] - m_firstAngles[axis])));
        Playing playing;
        for (const Ref<ClipPlayer>& player : m_world.All<ClipPlayer>())
            for (const Ref<Clip>& clip : player->clips) {
                if (!clip) continue;
                const std::string name = clip->name.substr(clip->name.rfind('/') + 1);
                const Ref<ClipState> state = player->State(name);
                if (!state || !state->IsPlaying()) continue;
                const bool isEndless = state->isLooping || clip->length <= 0;
                playing[player][name] = isEndless ? -1 : state->time / clip->length;
                if (!m_playing[player].contains(name)) m_events.insert(m_nameOf(*player->Host()) + " plays " + name);
            }
        for (const auto& [player, clips] : m_playing)
            for (const auto& [name, share] : clips) {
                if (!player || playing[player].contains(name) || share > 0.9f) continue;
                m_events.insert(m_nameOf(*player->Host()) + " ends " + name +
                                (share < 0 ? "" : Format(" at {0:0}0%", std::floor(share * 10))));
            }
        m_playing = std::move(playing);
    }
    std::string Changes() const {
        std::set<std::string> events = m_events;
        for (const auto& [widget, history] : m_histories) {
            if (history.isKnown && history.readings.size() == 1) continue;
            if (const std::string change = Describe(history.readings, history.isKnown); !change.empty())
                events.insert(history.name + change);
        }
        const std::pair<const char*, float> swings[] = {
            {"nods", m_swing.x}, {"turns", m_swing.y}, {"rolls", m_swing.z}};
        for (const auto& [movement, degrees] : swings)
            if (degrees > 0.5f) events.insert(Format("the camera {0} {1:n0}°", movement, degrees));
        std::string text;
        for (const std::string& event : events) text += NEXT_EVENT + event;
        return text;
    }

private:
    using Playing = std::unordered_map<Ref<ClipPlayer>, std::map<std::string, float>>;
    struct Reading {
        std::string text, colour;
        int turn = 0;      // degrees
        float number = 0;  // replaced by "#" in the text
        bool operator==(const Reading&) const = default;
    };
    struct History {
        std::string name;
        std::vector<Reading> readings;  // in the order in which they were seen
        bool isKnown = false;           // was visible at the beginning
    };
    static Ref<Object> ViewObject() {
        const Ref<CameraManager> view = CameraManager::Instance_noneCreate();
        return view ? view->CamTrans() : Ref<Object>();
    }
    // Returns the object's name. If it doesn't begin with "m_", adds the owner's name: "m_reloadSprite.icon".
    std::string NameOf(const Object& object) const {
        const std::string name = m_nameOf(object);
        if (name.find('\'') != std::string::npos || name.starts_with("m_")) return name;
        for (const Object* at = object.Owner(); at; at = at->Owner())
            if (at->name.starts_with("m_") || at->name == "row") return m_nameOf(*at) + "." + name;
        return name;
    }
    static Reading ReadingOf(const Widget& widget) {
        Reading reading;
        if (const auto* label = dynamic_cast<const Label*>(&widget)) reading.text = WithoutCodes(label->text);
        if (const auto* picture = dynamic_cast<const Picture*>(&widget))
            reading.text = picture->texture ? picture->texture->name.substr(picture->texture->name.rfind('/') + 1) : "";
        if (const auto* sprite = dynamic_cast<const Sprite*>(&widget)) {
            static const std::regex fixedShapes("(Gauge|Plate|Ribbon|Button|Ring|White|Cross|Shade|Selected).*");
            if (!std::regex_match(sprite->sprite, fixedShapes)) reading.text = sprite->sprite;
            if (sprite->IsFilled()) reading.text += Format("{0:0}%", std::round(sprite->amount * 20) * 5);
        }
        std::ranges::replace(reading.text, '\n', '|');
        if (!(widget.tint.r > 0.98f && widget.tint.g > 0.98f && widget.tint.b > 0.98f))
            for (const float part : {widget.tint.r, widget.tint.g, widget.tint.b})
                reading.colour += "0123456789ABCDEF"[std::lround(std::clamp(part, 0.f, 1.f) * 15)];
        const auto corners = widget.Corners();
        const Vector3 edge = corners[3] - corners[0];
        reading.turn = int(std::lround(glm::degrees(std::atan2(edge.y, edge.x)) / 45)) * 45;
        static const std::regex clockPattern("[0-9]+:[0-9]+");
        if (std::regex_match(reading.text, clockPattern)) reading.text = "a time";
        if (const size_t at = reading.text.find_first_of("0123456789"); at != std::string::npos) {
            size_t end = at;
            while (end < reading.text.size() && std::isdigit(reading.text[end])) ++end;
            reading.number = std::stof(reading.text.substr(at, end - at));
            reading.text.replace(at, end - at, "#");
        }
        return reading;
    }
    // Describes the readings in their order. Numbers that only rise or fall are reduced to the first and last one.
    static std::string Describe(const std::vector<Reading>& all, bool isKnown) {
        static constexpr size_t MAX_TEXTS = 4;
        std::vector<std::string> texts;
        const auto add = [&](const Reading& reading) {
            std::string text = reading.text;
            if (const size_t at = text.find('#'); at != std::string::npos)
                text.replace(at, 1, Format("{0:0}", reading.number));
            if (texts.empty() || texts.back() != text) texts.push_back(text);
        };
        for (size_t i = 0; i < all.size(); ++i) {
            const bool isBetween = i > 0 && i + 1 < all.size() && all[i - 1].text == all[i].text &&
                                   all[i + 1].text == all[i].text &&
                                   (all[i].number - all[i - 1].number) * (all[i + 1].number - all[i].number) >= 0;
            if (!isBetween) add(all[i]);
        }
        if (texts.size() > MAX_TEXTS) texts = {texts.front(), "..", texts.back()};
        std::string text;
        if (!isKnown || texts.size() > 1)
            for (const std::string& next : texts) text += (text.empty() ? " " : ">") + next;
        if (text == " ") text.clear();
        if (all.front().colour != all.back().colour)
            text += " #" + all.front().colour + ">" + all.back().colour;
        else if (!isKnown && !all.front().colour.empty())
            text += " #" + all.front().colour;
        if (!isKnown && all.front().turn) text += Format(" at {0}°", all.front().turn);
        return text;
    }

    World& m_world;
    Vector3 m_firstAngles{0}, m_swing{0};  // the camera's first angles, and the largest change from them
    NameFunction m_nameOf;
    std::unordered_map<Ref<Widget>, History> m_histories;
    Playing m_playing;  // share of each clip that has been played, -1 for endless clips
    std::set<std::string> m_events;
};
