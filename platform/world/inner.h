// What the sources of this folder share about the running world.
#pragma once
#include <unordered_map>

#include "world/world.h"

class ClipPlayer;

struct WorldInner {
    enum { Physics, Frame, Late, Start, Kind, Count };  // the lists in which a component knows its place

    struct Pass {  // who is called; gaps close before the next run
        std::vector<Component*> list, entering;
        int gaps = 0;
        bool isRunning = false;
    };
    struct Class {  // all components of exactly one class, in the order in which they were made
        std::vector<Component*> list;
        size_t gaps = 0;
    };

    Pass passes[Kind];  // one for each hook; Kind is the list of the component's class
    std::unordered_map<const Type*, Class> classes;
    std::unordered_map<const Type*, std::vector<Class*>> families;  // a class with all that derive from it
    uint32_t made = 0;

    std::vector<RoutineHandle> routines;
    std::vector<Ref<ClipPlayer>> players;
    std::vector<std::pair<double, Ref<Object>>> due;  // to be destroyed
    double physicsTime = 0;
    bool isEnding = false, hasEndWaits = false;

    struct Request {
        std::string name;
        bool isAdded;
    };
    std::vector<Request> requests;
    // An object without a name stands for each; first the survivors.
    std::vector<std::pair<std::string, Object*>> scenes;
    Object* current = nullptr;

    uint64_t changeCount = 0, treeCount = 0, layout = 1;
    std::vector<Ref<Object>> changes;
    World* before = nullptr;

    void Enter(Component* one);  // the calls that its class has, and before them its start
    void Leave(Component* one);
    void Enter(int pass, Component* one);
    void Leave(int pass, Component* one);
    void Register(Component* one);
    void Forget(Component* one);
    const std::vector<Class*>& Family(const Type& type);
    template <class F>
    void Call(int pass, F&& call);
    void StepRoutines();
    Object* AddScene(const std::string& name);
    static constexpr size_t AFTER_SURVIVORS = 1;
    void EndScenes(size_t from);
    void ChangeScene();
    void DestroyDue(double now);

    static WorldInner* Get();  // the current world's, or null
};

void ReportUnknown(const Type& type);  // once, with the place, when the class has no COMPONENT line
void Bury(Tracked* dead);              // its memory stays until the frame ends, for code that destroys its own object
void FreeDead();
