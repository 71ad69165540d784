// An OpenGL context without a window.
#pragma once
#include <EGL/egl.h>
#include <EGL/eglext.h>

#include "render/render.h"

// Creates a context and makes it the current one. The previous context is destroyed with everything in it.
inline bool OpenContext() {
    static EGLDisplay s_display = [] {
        auto getDisplay =
            reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
        return getDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    }();
    static EGLContext s_context = EGL_NO_CONTEXT;
    if (!eglInitialize(s_display, nullptr, nullptr)) return false;
    if (s_context != EGL_NO_CONTEXT) {
        eglMakeCurrent(s_display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        eglDestroyContext(s_display, s_context);
    }
    eglBindAPI(EGL_OPENGL_ES_API);
    EGLint wantedConfig[] = {EGL_SURFACE_TYPE, 0, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_NONE}, count = 0;
    EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
    EGLConfig config;
    if (!eglChooseConfig(s_display, wantedConfig, &config, 1, &count) || !count) return false;
    s_context = eglCreateContext(s_display, config, EGL_NO_CONTEXT, version);
    return eglMakeCurrent(s_display, EGL_NO_SURFACE, EGL_NO_SURFACE, s_context);
}

inline bool EnsureContext() {  // opens the first context and the renderer if necessary
    static const bool s_hasContext = OpenContext();
    if (s_hasContext && !Render::IsOpen()) Render::Open();
    return s_hasContext;
}
