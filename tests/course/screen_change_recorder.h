// Records what changes on the screen (texts, pictures, gauges, colours) and which animation clips play.
//
//     own's bar 500>408 #>F00 at 0.2 s            (the colour changes from white, which is left out, to red)
//     m_ready Banner (0.0 1.5 3.0×0.8) alpha 0.5  (new: place and size in 1/20 of the screen's height)
//     m_buttons.count x3>x2
//     own's shake plays IngameShake
#pragma once
#include <functional>
#include <map>
#include <set>
#include <unordered_map>

#include "core/text.h"
#include "ui/sprite.h"
#include "world/clip.h"
#include "world/world.h"

// Events are listed below their heading, one per line.
inline constexpr const char* LINE_START = "\n    ";

class ScreenChangeRecorder {
public:
    using NameFinder = std::function<std::string(const Object&)>;
    using AnchorFinder = std::function<const Object*(const Object&)>;  // the object with which a widget moves, or null
    ScreenChangeRecorder(World& world, NameFinder nameOf, AnchorFinder anchorOf)
        : m_world(world), m_nameOf(std::move(nameOf)), m_anchorOf(std::move(anchorOf)) {}

    void Begin();
    void Observe();
    void TrackMotion();  // call it each frame, since it also records clips that are interrupted
    std::string Changes() const;

    // Returns all visible widgets.
    std::string VisibleWidgets() const;

private:
    using PlayingClips = std::unordered_map<Ref<ClipPlayer>, std::map<std::string, float>>;
    struct WidgetState {
        std::string text, colour, style;  // style: size and alignment of a text
        int angle = 0;                    // degrees
        float number = 0;                 // replaced by "#" in the text
        double seconds = 0;               // since Begin
        bool operator==(const WidgetState& other) const {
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
        std::vector<WidgetState> states;  // in the order in which they were seen
        float alpha = 0;                  // the largest value so far
        float firstAlpha = 0, lastAlpha = 0;
        Box firstBox, lastBox, largestBox;  // relative to the anchor
        double lastSeen = 0;                // game time when it was last visible
        bool isFromStart = false;           // was visible at the beginning
        bool isMoving = false;              // was moving when it was last visible

        bool HasMoved() const { return distance(firstBox.middle, lastBox.middle) > 0.5f; }
        bool HasNewBox() const { return HasMoved() || distance(firstBox.size, lastBox.size) > 1; }
        bool HasFaded() const { return std::abs(firstAlpha - lastAlpha) > 0.2f; }
    };
    Box BoxOf(const Widget& widget) const;
    static Ref<Object> CameraObject();
    // True if the picture's proportions aren't those of its texture.
    static bool IsDistorted(const Picture& picture);
    // Adds an owner's name to some names, as in "m_reloadSprite.icon".
    std::string NameOf(const Object& object) const;
    WidgetState StateOf(const Widget& widget) const;
    // Describes the states in their order, but shortens long series, such as numbers that only rise or fall.
    std::string Describe(const History& history) const;

    World& m_world;
    Vector3 m_oldAngles{0}, m_largestTurn{0};   // the camera's angles at Begin, and the largest change from them
    double m_begin = 0, m_lastObservation = 0;  // game times of Begin and of the last Observe
    NameFinder m_nameOf;
    AnchorFinder m_anchorOf;
    std::unordered_map<Ref<Widget>, History> m_histories;
    PlayingClips m_clips;  // share of each clip that has been played, -1 for endless clips
    std::set<std::string> m_clipLog;
};
