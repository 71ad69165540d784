/*
 * Fills the manager with copies of tiles and objects on awake, then shifts them in a coroutine,
 * once per frame. Nothing is created after the setup. A tile that leaves on the left is placed
 * behind the last one, and an object that leaves goes from the active list to the reserve list,
 * from which the next one is taken. Each lane and each view has its own speed and state.
 */
#include "game/battle/vehicle/track_manager.h"

#include <algorithm>

#include "core/random.h"
#include "game/rules/geometry.h"

COMPONENT(Track, MonoBehaviourObject)
COMPONENT(TrackManager, Component)

// Returns the x coordinate of `object` in the space of `manager`.
static float LocalX(const Object& manager, const Object& object) { return manager.ToLocal(object.Position()).x; }

static float RandomInRange(Vector2 range) { return Random::Float(range.x, range.y); }

// -- rows of tiles

void TrackLane::CreateTracks(const Ref<Object>& parent) {
    if (!m_trackPrefab) return;
    const Vector3 at = m_trackPrefab->_localPosition();
    for (int i = 0; i < m_trackCount; ++i) {
        const Ref<Object> tile = m_trackPrefab->Host()->Copy(parent);
        tile->SetActive(true);
        m_trackList.push_back(tile->Get<Track>());
    }
    if (m_trackList.empty()) return;
    const Track& firstTile = *m_trackList[0];
    if (!firstTile.m_transStart || !firstTile.m_transEnd) return;
    // The tile's length is the distance between its two end marks, measured in the manager's space
    // because the positions below are too.
    m_trackLengthX = std::abs(LocalX(*parent, *firstTile.m_transEnd) - LocalX(*parent, *firstTile.m_transStart));
    // With a length of 100, the limit is -200, and three tiles are placed at -150, -50 and 50.
    m_leftStartPosX = -2 * m_trackLengthX;
    float x = -1.5f * m_trackLengthX;
    for (const Ref<Track>& tile : m_trackList) {
        tile->_localPosition({x, at.y, at.z});
        x += m_trackLengthX;
    }
}

void TrackLane::Move(float deltaTime) {
    // The length is still 0 if CreateTracks had no prefab, no tiles or no end marks. Such a lane
    // stands still.
    if (m_trackLengthX <= 0) return;
    auto leavingTile = m_trackList.end();
    for (auto tile = m_trackList.begin(); tile != m_trackList.end(); ++tile) {
        (*tile)->_localPosition(Utility::X_Add((*tile)->_localPosition(), -m_moveSpeed * deltaTime));
        if (LocalX(*(*tile)->Host()->Parent(), *(*tile)->m_transStart) <= m_leftStartPosX) leavingTile = tile;
    }
    if (leavingTile == m_trackList.end()) return;
    const Vector3 end = m_trackList.back()->_localPosition();
    // The leaving tile becomes the last in the list, which keeps the list ordered from left to
    // right.
    std::rotate(leavingTile, leavingTile + 1, m_trackList.end());
    // The new place is derived from the neighbour's current position, after this frame's shift, so
    // no gap builds up between tiles. A single tile has no neighbour and moves on from its own
    // position.
    const float previousX = m_trackList.size() > 1 ? m_trackList[m_trackList.size() - 2]->_localPosition().x : end.x;
    m_trackList.back()->_localPosition({previousX + m_trackLengthX, end.y, end.z});
}

// -- passing objects

void TrackView::CreateViewObjects(const Ref<Object>& parent) {
    for (int i = 0; i < m_objectCount && !m_goPrefabs.empty(); ++i) {
        const Ref<Object> object = m_goPrefabs[size_t(Random::Int(0, int(m_goPrefabs.size())))]->Copy(parent);
        object->SetActive(false);
        m_goReserveList.push_back(object);
    }
    // Spreads objects from the left edge to the right one, so that the scene isn't empty at the
    // start. The gap is added first, so the last object may stand beyond the right edge. Running
    // out of reserve objects also ends the loop.
    for (float x = -m_leftStartPosX; x < m_leftStartPosX && !m_goReserveList.empty();) {
        x += ChooseObjectGap();
        CreateObject(x);
    }
    // The two limits may come in either order on each axis, hence the sorting. The direction is
    // chosen once and shared by all objects of the view.
    const auto randomBetween = [&](float a, float b) { return Random::Float(std::min(a, b), std::max(a, b)); };
    m_newDir = Normalized(Vector3(randomBetween(m_moveDir.x, m_moveDir2.x), randomBetween(m_moveDir.y, m_moveDir2.y),
                                  randomBetween(m_moveDir.z, m_moveDir2.z)));
}

float TrackView::ChooseObjectGap() {
    const float gap = RandomInRange(m_spawnTerm);
    // Turns the distance into a waiting time: a gap of 600 at speed 300 means 2 seconds.
    m_checkActiveTime = gap / m_moveSpeed;
    return gap;
}

void TrackView::CreateObject(float posX) {
    // Takes the object that has been in reserve longest. Callers must check that the reserve isn't
    // empty.
    const Ref<Object> object = m_goReserveList.front();
    m_goReserveList.erase(m_goReserveList.begin());
    object->SetActive(true);
    object->SetLocalScale(Vector3(RandomInRange(m_scale)));
    object->SetLocalPosition({posX, RandomInRange(m_randPosY), RandomInRange(m_randPosZ)});
    if (m_isRotate) object->SetLocalAngles(Utility::Y(object->LocalAngles(), Random::Float(0, 360)));
    m_goActiveList.push_back(object);
}

void TrackView::UpdateActive(float deltaTime) {
    // The countdown pauses while all objects are in use, and goes on when one returns.
    if (m_goReserveList.empty()) return;
    m_checkActiveTime -= deltaTime;
    if (m_checkActiveTime > 0) return;
    ChooseObjectGap();
    CreateObject(m_leftStartPosX);
}

void TrackView::Move(float deltaTime) {
    UpdateActive(deltaTime);
    // The condition also does the work: it moves the objects that stay, and puts those past the
    // left edge in reserve as they drop out of the active list.
    std::erase_if(m_goActiveList, [&](const Ref<Object>& object) {
        const Vector3 at = object->LocalPosition();
        if (at.x > -m_leftStartPosX) {
            object->SetLocalPosition(at + m_newDir * m_moveSpeed * deltaTime);
            return false;
        }
        object->SetActive(false);
        m_goReserveList.push_back(object);
        return true;
    });
}

// -- the manager of all tiles and objects

void TrackManager::CreateTrack() {
    for (TrackLane& lane : m_trackLanes) lane.CreateTracks(Host());
    for (TrackView& view : m_trackViews) view.CreateViewObjects(Host());
}
void TrackManager::OnStart() { Start("coUpdate", coUpdate()); }
Routine TrackManager::coUpdate() {
    for (;;) {
        const float seconds = WorldClock().delta;
        for (TrackLane& lane : m_trackLanes) lane.Move(seconds);
        for (TrackView& view : m_trackViews) view.Move(seconds);
        co_await NextFrame();
    }
}
