// Scenery that keeps moving to the left (-x): rows of tiles that start again at the right end, and objects that appear
// at the right edge at random distances. All coordinates are in the manager's space.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/foundation/mono_singleton.h"

class Track : public MonoBehaviourObject {  // a tile; m_transStart and m_transEnd mark its ends
public:
    Ref<Object> m_transStart, m_transEnd;
    FIELDS(m_transStart, m_transEnd)
};

class TrackLane {
public:
    Ref<Track> m_trackPrefab;  // the template of the tiles, which are placed at its y and z
    int32_t m_trackCount = 3;
    float m_moveSpeed = 300;  // units per second
    FIELDS(m_trackPrefab, m_trackCount, m_moveSpeed)

    void CreateTracks(const Ref<Object>& parent);
    void Move(float deltaTime);

private:
    std::vector<Ref<Track>> m_trackList;            // from left to right
    float m_trackLengthX = 0, m_leftStartPosX = 0;  // tiles that reach m_leftStartPosX move to the right end
};

class TrackView {
public:
    std::vector<Ref<Object>> m_goPrefabs;
    int32_t m_objectCount = 0;
    Vector2 m_randPosY, m_randPosZ, m_scale;            // lowest and highest value
    Vector3 m_moveDir{-1, 0, 0}, m_moveDir2{-1, 0, 0};  // limits of the random direction
    float m_leftStartPosX = 0, m_moveSpeed = 300;       // objects move from x = m_leftStartPosX to -m_leftStartPosX
    bool m_isRotate = true;
    Vector2 m_spawnTerm;  // limits of the gap between two objects
    FIELDS(m_goPrefabs, m_objectCount, m_randPosY, m_randPosZ, m_scale, m_moveDir, m_moveDir2, m_leftStartPosX,
           m_moveSpeed, m_isRotate, m_spawnTerm)

    void CreateViewObjects(const Ref<Object>& parent);
    void Move(float deltaTime);
    void UpdateActive(float deltaTime);
    void CreateObject(float posX);

private:
    float ChooseObjectGap();
    std::vector<Ref<Object>> m_goReserveList, m_goActiveList;
    float m_checkActiveTime = 0;  // seconds until the next object
    Vector3 m_newDir;
};

class TrackManager : public MonoSingleton<TrackManager> {
public:
    std::vector<TrackLane> m_trackLanes;
    std::vector<TrackView> m_trackViews;
    FIELDS(m_trackLanes, m_trackViews)
    void CreateTrack();
    Routine coUpdate();

protected:
    void OnAwake() override { CreateTrack(); }
    void OnStart() override;
};
