// What stands on the screen: words, pictures, how full the gauges are, and the clips that run in the world.
//
//     enemy's bar 100%>80% #>F00, m_buttons.count x3>x2, own's shake plays IngameShake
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

class Readings {
public:
    using Naming = std::function<std::string(const Object&)>;
    Readings(World& of, Naming naming) : m_world(of), m_naming(std::move(naming)) {}

    void Begin() {
        m_read.clear(), m_played.clear(), m_playing.clear();
        Look();
        for (auto& [one, course] : m_read) course.isKnown = true;
        Follow();
        m_played.clear();
        m_lens = {};
        if (const Ref<Object> lens = Lens()) m_rest = lens->LocalAngles();
    }
    void Look() {
        for (const Ref<Widget>& one : m_world.All<Widget>()) {
            if (one->DrawnAlpha() <= 0) continue;
            Course& course = m_read[one];
            if (course.name.empty()) course.name = NameOf(*one->Host());
            const Reading now = ReadingOf(*one);
            if (course.readings.empty() || !(course.readings.back() == now)) course.readings.push_back(now);
        }
    }
    void Follow() {  // each frame: a clip that ends early is one that is cut short
        if (const Ref<Object> lens = Lens())
            for (int axis = 0; axis < 3; ++axis)
                m_lens[axis] =
                    std::max(m_lens[axis], std::abs(Utility::HalfAngle(lens->LocalAngles()[axis] - m_rest[axis])));
        Playing now;
        for (const Ref<ClipPlayer>& one : m_world.All<ClipPlayer>())
            for (const Ref<Clip>& clip : one->clips) {
                if (!clip) continue;
                const std::string name = clip->name.substr(clip->name.rfind('/') + 1);
                const Ref<ClipState> state = one->State(name);
                if (!state || !state->IsPlaying()) continue;
                const bool isEndless = state->isLooping || clip->length <= 0;
                now[one][name] = isEndless ? -1 : state->time / clip->length;
                if (!m_playing[one].contains(name)) m_played.insert(m_naming(*one->Host()) + " plays " + name);
            }
        for (const auto& [one, clips] : m_playing)
            for (const auto& [name, share] : clips) {
                if (!one || now[one].contains(name) || share > 0.9f) continue;
                m_played.insert(m_naming(*one->Host()) + " ends " + name +
                                (share < 0 ? "" : Format(" at {0:0}0%", std::floor(share * 10))));
            }
        m_playing = std::move(now);
    }
    std::string Tell() const {
        std::set<std::string> all = m_played;
        for (const auto& [one, course] : m_read) {
            if (course.isKnown && course.readings.size() == 1) continue;
            if (const std::string told = Tell(course.readings, course.isKnown); !told.empty())
                all.insert(course.name + told);
        }
        const std::pair<const char*, float> swings[] = {{"nods", m_lens.x}, {"turns", m_lens.y}, {"rolls", m_lens.z}};
        for (const auto& [how, degrees] : swings)
            if (degrees > 0.5f) all.insert(Format("the lens {0} {1:n0}°", how, degrees));
        std::string text;
        for (const std::string& one : all) text += (text.empty() ? "" : ", ") + one;
        return text;
    }

private:
    using Playing = std::unordered_map<Ref<ClipPlayer>, std::map<std::string, float>>;
    struct Reading {
        std::string text, colour;
        int turn = 0;      // degrees
        float number = 0;  // its place in the text is "#"
        bool operator==(const Reading&) const = default;
    };
    struct Course {
        std::string name;
        std::vector<Reading> readings;  // one after the other
        bool isKnown = false;           // it stood there before
    };
    static Ref<Object> Lens() {
        const Ref<CameraManager> view = CameraManager::Instance_noneCreate();
        return view ? view->CamTrans() : Ref<Object>();
    }
    // "icon" alone would say little.
    std::string NameOf(const Object& one) const {
        const std::string name = m_naming(one);
        if (name.find('\'') != std::string::npos || name.starts_with("m_")) return name;
        for (const Object* at = one.Owner(); at; at = at->Owner())
            if (at->name.starts_with("m_") || at->name == "row") return m_naming(*at) + "." + name;
        return name;
    }
    static Reading ReadingOf(const Widget& one) {
        Reading now;
        if (const auto* label = dynamic_cast<const Label*>(&one)) now.text = WithoutCodes(label->text);
        if (const auto* picture = dynamic_cast<const Picture*>(&one))
            now.text = picture->texture ? picture->texture->name.substr(picture->texture->name.rfind('/') + 1) : "";
        if (const auto* sprite = dynamic_cast<const Sprite*>(&one)) {
            static const std::regex shape("(Gauge|Plate|Ribbon|Button|Ring|White|Cross|Shade|Selected).*");
            if (!std::regex_match(sprite->sprite, shape)) now.text = sprite->sprite;
            if (sprite->IsFilled()) now.text += Format("{0:0}%", std::round(sprite->amount * 20) * 5);
        }
        std::ranges::replace(now.text, '\n', '|');
        if (!(one.tint.r > 0.98f && one.tint.g > 0.98f && one.tint.b > 0.98f))
            for (const float part : {one.tint.r, one.tint.g, one.tint.b})
                now.colour += "0123456789ABCDEF"[std::lround(std::clamp(part, 0.f, 1.f) * 15)];
        const auto corners = one.Corners();
        const Vector3 edge = corners[3] - corners[0];
        now.turn = int(std::lround(glm::degrees(std::atan2(edge.y, edge.x)) / 45)) * 45;
        static const std::regex clock("[0-9]+:[0-9]+");
        if (std::regex_match(now.text, clock)) now.text = "a time";
        if (const size_t at = now.text.find_first_of("0123456789"); at != std::string::npos) {
            size_t end = at;
            while (end < now.text.size() && std::isdigit(now.text[end])) ++end;
            now.number = std::stof(now.text.substr(at, end - at));
            now.text.replace(at, end - at, "#");
        }
        return now;
    }
    // Of numbers that rise or fall, where they turn.
    static std::string Tell(const std::vector<Reading>& all, bool isKnown) {
        static constexpr size_t MOST = 4;
        std::vector<std::string> told;
        const auto tell = [&](const Reading& one) {
            std::string text = one.text;
            if (const size_t at = text.find('#'); at != std::string::npos)
                text.replace(at, 1, Format("{0:0}", one.number));
            if (told.empty() || told.back() != text) told.push_back(text);
        };
        for (size_t i = 0; i < all.size(); ++i) {
            const bool isBetween = i > 0 && i + 1 < all.size() && all[i - 1].text == all[i].text &&
                                   all[i + 1].text == all[i].text &&
                                   (all[i].number - all[i - 1].number) * (all[i + 1].number - all[i].number) >= 0;
            if (!isBetween) tell(all[i]);
        }
        if (told.size() > MOST) told = {told.front(), "..", told.back()};
        std::string text;
        if (!isKnown || told.size() > 1)
            for (const std::string& one : told) text += (text.empty() ? " " : ">") + one;
        if (text == " ") text.clear();
        if (all.front().colour != all.back().colour)
            text += " #" + all.front().colour + ">" + all.back().colour;
        else if (!isKnown && !all.front().colour.empty())
            text += " #" + all.front().colour;
        if (!isKnown && all.front().turn) text += Format(" at {0}°", all.front().turn);
        return text;
    }

    World& m_world;
    Vector3 m_rest{0}, m_lens{0};  // its angles at first, and how far it went from there
    Naming m_naming;
    std::unordered_map<Ref<Widget>, Course> m_read;
    Playing m_playing;  // and how far each is; endless ones: -1
    std::set<std::string> m_played;
};
