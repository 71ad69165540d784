// A developers' scene on a device of its own: no connection, no login, the local store, a finger.
#pragma once
#include <gtest/gtest.h>

#include "core/log.h"
#include "core/pending.h"
#include "io/settings.h"
#include "physics/physics.h"
#include "render/render.h"
#include "services/local.h"
#include "services/services.h"
#include "tests/game/built_content.h"
#include "tests/platform/scratch.h"
#include "ui/interface.h"
#include "ui/testing.h"
#include "world/template.h"
#include "world/world.h"

// Sets up a world with physics, rendering, interface and local services, and loads a scene into it
// if one is named. Log messages are collected in a list for tests to read, and input is taken in
// during the world's OnInput. Step moves the world on in sixtieths of a second. The destructor
// clears OnLog, because its handler refers to this object.
class Workshop : public BuiltContent {
public:
    explicit Workshop(const std::string& scene = {}) {
        // Comes first, so that messages from the rest of the setup are collected too.
        OnLog.Set(nullptr, [this](const LogEntry& entry) { log.push_back(entry.text); });
        Places::Use(Folder(), device.folder);
        Settings::Use("settings/practice.json");
        for (const char* operation : {"store.Initialise", "store.Buy"}) services.On(operation);  // there is a store
        world.OnInput.Add(nullptr, [](float) { Intake::Run(); });
        Physics::Attach(world);
        Render::Attach(world);
        Interface::Attach(world);
        if (!scene.empty()) Open(scene);
    }
    ~Workshop() { OnLog.Clear(); }
    void Open(const std::string& scene) {
        world.LoadScene(scene);
        Step(3);
    }
    void Step(int frames = 1) {
        for (; frames > 0; --frames) world.Step(1 / 60.f);
    }
    template <class T>
    Ref<T> Find() {
        Ref<T> found = world.Find<T>();
        // This fails the test but doesn't end it, so the caller can still receive an empty
        // reference.
        EXPECT_TRUE(found);
        return found;
    }

    Scratch device;
    LocalServices& services = Services::UseLocal();
    std::vector<std::string> log;
    World world;
    Hand hand;
};
