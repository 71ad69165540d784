// The private state of a World, for the sources of this folder.
#pragma once
#include <unordered_map>

#include "world/world.h"

class ClipPlayer;

struct WorldInner {
    enum { Physics, Frame, Late, Start, ClassList, Count };  // indices in Component::m_indices

    struct Pass {  // components to call for one hook, such as OnFrame; `gaps` counts null entries, left by removed ones
        std::vector<Component*> components, newComponents;
        int gaps = 0;
        bool isRunning = false;
    };
    struct Class {  // all components of exactly one class, in the order in which they entered the world
        std::vector<Component*> components;
        size_t gaps = 0;
    };

    Pass passes[ClassList];  // one for each hook that is called during frames
    std::unordered_map<const Type*, Class> classes;
    std::unordered_map<const Type*, std::vector<Class*>> families;  // each class with its derived classes
    uint32_t lastComponentNumber = 0;

    std::vector<RoutineHandle> routines;
    std::vector<Ref<ClipPlayer>> clipPlayers;
    std::vector<std::pair<double, Ref<Object>>> timedDestructions;  // objects and when to destroy them
    double physicsTime = 0;
    bool isFrameEnding = false, hasFrameEndWaits = false;

    struct SceneRequest {
        std::string name;
        bool isAdditional;
    };
    std::vector<SceneRequest> sceneRequests;
    // Each scene has a root object without a name. The first one holds the objects that survive scene changes.
    std::vector<std::pair<std::string, Object*>> scenes;
    Object* currentScene = nullptr;

    uint64_t changeCount = 0, treeChangeCount = 0, layoutCount = 1;
    std::vector<Ref<Object>> changes;
    World* previousWorld = nullptr;  // the world created before this one

    void EnterPasses(Component* part);  // adds it to the Start pass, or to the passes of its hooks if it has started
    void LeavePasses(Component* part);
    void EnterPass(int pass, Component* part);
    void LeavePass(int pass, Component* part);
    void Register(Component* part);
    void Unregister(Component* part);
    const std::vector<Class*>& Family(const Type& type);
    template <class F>
    void RunPass(int passIndex, F&& call);
    void StepRoutines();
    Object* AddScene(const std::string& name);
    static constexpr size_t FIRST_TEMPORARY_SCENE = 1;
    void EndScenes(size_t from);
    void ApplySceneRequests();
    void DestroyDueObjects(double now);

    static WorldInner* Get();  // the current world's, or null
};

void ReportUnregistered(const Type& type);  // logs once per class, with the stack, that it has no COMPONENT line
void DeleteLater(Tracked* object);          // deletes it when the frame ends, so that code can destroy its own object
void DeleteDeadObjects();
