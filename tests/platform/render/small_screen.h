// Draws tests of the whole game in tiny pictures, since the processor renders them.
#pragma once
#include <gtest/gtest.h>

#include <cstdlib>

#include "context.h"
#include "render/counts.h"
#include "world/screen.h"

struct SmallScreen {  // create it before the world
    explicit SmallScreen(int width = 71, int height = 40) {
        setenv("LP_NUM_THREADS", "0", false);  // no rendering threads: they would only wait for each other
        EXPECT_TRUE(EnsureContext());
        Screen::Set(width, height);
    }
    ~SmallScreen() {
        Render::isDrawingOff = false;
        Render::Close();
        Screen::Set(1136, 640);
    }
};
