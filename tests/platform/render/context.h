// An OpenGL context without a window.
#pragma once
#include <EGL/egl.h>
#include <EGL/eglext.h>

#include "render/render.h"

inline bool HasContext() {  // and draws with it, until somebody closes
    static const bool s_has = [] {
        auto getDisplay =
            reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
        EGLDisplay display = getDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        if (!eglInitialize(display, nullptr, nullptr)) return false;
        eglBindAPI(EGL_OPENGL_ES_API);
        EGLint wanted[] = {EGL_SURFACE_TYPE, 0, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_NONE}, count = 0;
        EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
        EGLConfig config;
        if (!eglChooseConfig(display, wanted, &config, 1, &count) || !count) return false;
        EGLContext context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
        if (!eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context)) return false;
        return true;
    }();
    if (s_has && !Render::IsOpen()) Render::Open();
    return s_has;
}
