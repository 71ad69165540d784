/*
 * Samples the widgets and animation clips of a world and words the differences as lines of text.
 * Begin takes the sample that counts as the start. After it, Observe adds a state to a widget's
 * history when it differs from the last one, and TrackMotion logs clips by comparing those that
 * play now with those of its previous call. Changes and VisibleWidgets read these records and
 * share Describe for the wording. Both gather their lines in a set, so equal lines appear once and
 * the order is alphabetical, not that of time.
 */
#include "tests/course/screen_change_recorder.h"

#include <regex>

#include "game/battle/camera/camera_manager.h"
#include "game/rules/geometry.h"
#include "render/effects.h"
#include "ui/label.h"

void ScreenChangeRecorder::Begin() {
    m_histories.clear(), m_clipLog.clear(), m_clips.clear();
    Observe();
    for (auto& [widget, history] : m_histories) history.isFromStart = true;
    TrackMotion();
    // TrackMotion has just logged each clip that already plays as a start. Clearing the log but
    // not m_clips keeps these clips known, so later calls can report their end but not their
    // start.
    m_clipLog.clear();
    // This comes after the first Observe, so the seconds in the first states don't count from this
    // moment. Describe reads seconds only from the second state on.
    m_largestTurn = {}, m_begin = m_world.clock.now;
    if (const Ref<Object> camera = CameraObject()) m_oldAngles = camera->LocalAngles();
}

void ScreenChangeRecorder::Observe() {
    m_lastObservation = m_world.clock.now;
    for (const Ref<Widget>& widget : m_world.All<Widget>()) {
        // A widget that isn't drawn keeps its history, so its lastSeen falls behind
        // m_lastObservation. Describe uses that to tell that it has vanished.
        if (widget->DrawnAlpha() <= 0) continue;
        History& history = m_histories[widget];
        // Particles live for a random time. What happens to their object until then isn't the same in each run.
        if (!history.states.empty() && widget->Host()->Get<ParticleSystem>()) continue;
        if (history.name.empty()) history.name = NameOf(*widget->Host());
        const bool isNew = history.states.empty();
        const WidgetState state = StateOf(*widget);
        // The comparison ignores style and seconds, so a label that changes only its size or
        // alignment gets no new state.
        if (history.states.empty() || !(history.states.back() == state)) history.states.push_back(state);
        // For a new widget the old box is the default one at 0, so isMoving may be true at first
        // sight. Describe also asks for HasMoved, which is false until the box has left firstBox.
        const Vector2 oldMiddle = std::exchange(history.lastBox, BoxOf(*widget)).middle;
        history.isMoving = distance(oldMiddle, history.lastBox.middle) > 0.01f;
        history.lastSeen = m_world.clock.now;
        if (isNew) history.firstBox = history.lastBox;
        // With equal widths the later box wins, so a widget of constant size is listed where it
        // was last seen.
        if (history.lastBox.size.x >= history.largestBox.size.x) history.largestBox = history.lastBox;
        history.lastAlpha = widget->DrawnAlpha();
        if (isNew) history.firstAlpha = history.lastAlpha;
        history.alpha = std::max(history.alpha, history.lastAlpha);
    }
}

void ScreenChangeRecorder::TrackMotion() {
    // Keeps the peak on each axis, so a camera shake that ends where it began is still reported.
    if (const Ref<Object> camera = CameraObject())
        for (int axis = 0; axis < 3; ++axis)
            m_largestTurn[axis] = std::max(
                m_largestTurn[axis], std::abs(Utility::HalfAngle(camera->LocalAngles()[axis] - m_oldAngles[axis])));
    PlayingClips playingClips;
    for (const Ref<ClipPlayer>& player : m_world.All<ClipPlayer>())
        for (const Ref<Clip>& clip : player->clips) {
            if (!clip) continue;
            // Without a slash rfind returns npos, and npos + 1 wraps to 0, which keeps the whole
            // name.
            const std::string name = clip->name.substr(clip->name.rfind('/') + 1);
            const Ref<ClipState> state = player->State(name);
            if (!state || !state->IsPlaying()) continue;
            const bool isEndless = state->isLooping || clip->length <= 0;
            playingClips[player][name] = isEndless ? -1 : state->time / clip->length;
            if (!m_clips[player].contains(name)) m_clipLog.insert(m_nameOf(*player->Host()) + " plays " + name);
        }
    for (const auto& [player, clips] : m_clips)
        for (const auto& [name, share] : clips) {
            // A clip last seen beyond 90% counts as played to its end and isn't logged. An endless
            // clip has -1 and never passes that limit, so its stop is logged, but without a
            // percentage. A share of 0.47 gives floor(4.7) = 4 and the text "at 40%".
            if (!player || playingClips[player].contains(name) || share > 0.9f) continue;
            m_clipLog.insert(m_nameOf(*player->Host()) + " ends " + name +
                             (share < 0 ? "" : Format(" at {0:0}0%", std::floor(share * 10))));
        }
    m_clips = std::move(playingClips);
}

std::string ScreenChangeRecorder::Changes() const {
    std::set<std::string> events = m_clipLog;
    for (const auto& [widget, history] : m_histories) {
        if (history.isFromStart && history.states.size() == 1 && !history.HasNewBox() && !history.HasFaded()) continue;
        if (const std::string change = Describe(history); !change.empty()) events.insert(history.name + change);
    }
    const std::pair<const char*, float> swings[] = {
        {"nods", m_largestTurn.x}, {"turns", m_largestTurn.y}, {"rolls", m_largestTurn.z}};
    for (const auto& [how, degrees] : swings)
        if (degrees > 0.5f) events.insert(Format("the camera {0} {1:n0}°", how, degrees));
    std::string text;
    for (const std::string& event : events) text += LINE_START + event;
    return text;
}

std::string ScreenChangeRecorder::VisibleWidgets() const {
    std::set<std::string> descriptions;
    // Covers each widget in the histories with its last state, also one that has since vanished.
    // The temporary history leaves isFromStart false, so Describe gives the full look instead of
    // changes.
    for (const auto& [widget, history] : m_histories)
        descriptions.insert(history.name + Describe({.states = {history.states.back()},
                                                     .alpha = history.alpha,
                                                     .largestBox = history.lastBox,
                                                     .lastSeen = history.lastSeen}));
    std::string text;
    for (const std::string& description : descriptions) text += LINE_START + description;
    return text;
}

ScreenChangeRecorder::Box ScreenChangeRecorder::BoxOf(const Widget& widget) const {
    const auto corners = widget.Corners();
    const Object* anchor = m_anchorOf(*widget.Host());
    const Vector3 from = anchor ? anchor->Position() : Vector3(0);
    constexpr float STEPS_PER_UNIT = 10;  // the screen is 2 units high
    // Corners 0 and 2 are opposite, so their mean is the middle. Without the anchor's position, a
    // widget that merely moves along with its object would seem to change its place.
    return {Vector2((corners[0] + corners[2]) * 0.5f - from) * STEPS_PER_UNIT,
            Vector2(distance(corners[0], corners[3]), distance(corners[0], corners[1])) * STEPS_PER_UNIT};
}

Ref<Object> ScreenChangeRecorder::CameraObject() {
    const Ref<CameraManager> camera = CameraManager::Instance_noneCreate();
    return camera ? camera->CamTrans() : Ref<Object>();
}

bool ScreenChangeRecorder::IsDistorted(const Picture& picture) {
    // Multiplying crosswise compares the two ratios without a division. A texture of 200×100 drawn
    // at 100×60 gives 12000 and 10000, which differ by more than 10%. Drawn at 100×52 it gives
    // 10400 and passes.
    const float textureAspect = float(picture.texture->Width() * picture.height),
                pictureAspect = float(picture.texture->Height() * picture.width);
    return textureAspect > 1.1f * pictureAspect || pictureAspect > 1.1f * textureAspect;
}

std::string ScreenChangeRecorder::NameOf(const Object& object) const {
    const std::string name = m_nameOf(object);
    if (name.find('\'') != std::string::npos || name.starts_with("m_")) return name;
    for (const Object* at = object.ParentPointer(); at; at = at->ParentPointer())
        if (at->name.starts_with("m_") || at->name == "row") return m_nameOf(*at) + "." + name;
    return name;
}

ScreenChangeRecorder::WidgetState ScreenChangeRecorder::StateOf(const Widget& widget) const {
    WidgetState state{.seconds = m_world.clock.now - m_begin};
    if (const auto* label = dynamic_cast<const Label*>(&widget)) {
        state.text = WithoutCodes(label->text);
        state.style = Format(" size {0:0}", label->size);
        if (label->align != Pivot::Center) state.style += " " + ::NameOf(label->align);
    }
    if (const auto* picture = dynamic_cast<const Picture*>(&widget))
        state.text = picture->texture ? picture->texture->name.substr(picture->texture->name.rfind('/') + 1) +
                                            (IsDistorted(*picture) ? " (distorted)" : "")
                                      : "";
    if (const auto* sprite = dynamic_cast<const Sprite*>(&widget)) {
        state.text = sprite->sprite;
        // Steps of 5% keep small movements of a gauge from adding states: 0.43 gives round(8.6) *
        // 5 = 45%.
        if (sprite->IsFilled()) state.text += Format(" {0:0}%", std::round(sprite->amount * 20) * 5);
    }
    std::ranges::replace(state.text, '\n', '|');
    // Nearly white tints leave the colour empty. Others get one hexadecimal digit per channel, so
    // (1, 0.5, 0) becomes "F80".
    if (!(widget.tint.r > 0.98f && widget.tint.g > 0.98f && widget.tint.b > 0.98f))
        for (const float channel : {widget.tint.r, widget.tint.g, widget.tint.b})
            state.colour += "0123456789ABCDEF"[std::lround(std::clamp(channel, 0.f, 1.f) * 15)];
    const auto corners = widget.Corners();
    const Vector3 edge = corners[3] - corners[0];
    // Rounds to multiples of 45°, so a tilt of 20° counts as 0 and one of 30° as 45.
    state.angle = int(std::lround(glm::degrees(std::atan2(edge.y, edge.x)) / 45)) * 45;
    // Must come before the search for digits, which would turn "12:34" into "#:34" and make each
    // tick a new state.
    static const std::regex clockPattern("[0-9]+:[0-9]+");
    if (std::regex_match(state.text, clockPattern)) state.text = "a time";
    if (widget.Host()->name == "labelPID") state.text = "an ID";  // differs in each run
    // Only the first run of digits is taken out: "3/10" becomes "#/10" with the number 3. States
    // that differ just in this number then have equal texts, by which Describe recognises a
    // series.
    if (const size_t at = state.text.find_first_of("0123456789"); at != std::string::npos) {
        size_t end = at;
        while (end < state.text.size() && std::isdigit(state.text[end])) ++end;
        state.number = std::stof(state.text.substr(at, end - at));
        state.text.replace(at, end - at, "#");
    }
    return state;
}

std::string ScreenChangeRecorder::Describe(const History& history) const {
    const std::vector<WidgetState>& seenStates = history.states;
    const bool isFromStart = history.isFromStart;
    static constexpr size_t MAX_TEXTS = 4;
    std::vector<std::string> texts;
    const auto addText = [&](const WidgetState& state) {
        std::string text = state.text;
        if (const size_t at = text.find('#'); at != std::string::npos)
            text.replace(at, 1, Format("{0:0}", state.number));
        if (texts.empty() || texts.back() != text) texts.push_back(text);
    };
    for (size_t i = 0; i < seenStates.size(); ++i) {
        // A state is left out if its neighbours have the same text and the number doesn't turn
        // back there. In 500, 450, 408 the product is -50 * -42, so 450 goes. In 3, 5, 2 it is 2 *
        // -3, so the peak 5 stays.
        const bool isIntermediate =
            i > 0 && i + 1 < seenStates.size() && seenStates[i - 1].text == seenStates[i].text &&
            seenStates[i + 1].text == seenStates[i].text &&
            (seenStates[i].number - seenStates[i - 1].number) * (seenStates[i + 1].number - seenStates[i].number) >= 0;
        if (!isIntermediate) addText(seenStates[i]);
    }
    if (texts.size() > MAX_TEXTS) texts = {texts.front(), "..", texts.back()};
    std::string text;
    if (!isFromStart || texts.size() > 1)
        for (const std::string& shownText : texts) text += (text.empty() ? " " : ">") + shownText;
    // A single empty text leaves just the separator.
    if (text == " ") text.clear();
    if (seenStates.front().colour != seenStates.back().colour)
        text += " #" + seenStates.front().colour + ">" + seenStates.back().colour;
    else if (!isFromStart && !seenStates.front().colour.empty())
        text += " #" + seenStates.front().colour;
    if (!isFromStart) text += seenStates.front().style;
    if (!isFromStart && seenStates.front().angle) text += Format(" at {0}°", seenStates.front().angle);
    // A widget that moved and is still moving, or has vanished since, has no settled place to
    // list.
    const bool isFlying = (history.isMoving || history.lastSeen < m_lastObservation) && history.HasMoved();
    if (!isFromStart) text += isFlying ? " flies" : history.largestBox.Text();
    if (!isFromStart && history.alpha < 0.95f) text += Format(" alpha {0:0.0}", history.alpha);
    if (isFromStart && history.HasNewBox()) text += history.firstBox.Text() + " >" + history.lastBox.Text();
    if (isFromStart && history.HasFaded())
        text += Format(" alpha {0:0.0}>{1:0.0}", history.firstAlpha, history.lastAlpha);
    // The first state is the start or the widget's appearance, so the second one dates the first
    // change.
    if (seenStates.size() > 1) text += Format(" at {0:0.0} s", seenStates[1].seconds);
    if (seenStates.size() > 2) text += Format(" to {0:0.0} s", seenStates.back().seconds);
    return text;
}
