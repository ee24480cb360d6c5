#pragma once

#include <GL/gl.h>
#include <GL/glext.h>

#include "base/platform/gl_context.h"

// The functions of OpenGL that we use. None is linked, so that the plug-in loads on a machine without a driver.
struct YGlFunctions {
    static constexpr auto Find = &YGlContext::FindFunction;

    decltype(&glAlphaFunc) AlphaFunc = Find("glAlphaFunc");
    decltype(&glBindTexture) BindTexture = Find("glBindTexture");
    decltype(&glBlendFunc) BlendFunc = Find("glBlendFunc");
    decltype(&glColorPointer) ColorPointer = Find("glColorPointer");
    decltype(&glDeleteTextures) DeleteTextures = Find("glDeleteTextures");
    decltype(&glDisable) Disable = Find("glDisable");
    decltype(&glDrawArrays) DrawArrays = Find("glDrawArrays");
    decltype(&glEnable) Enable = Find("glEnable");
    decltype(&glEnableClientState) EnableClientState = Find("glEnableClientState");
    decltype(&glGenTextures) GenTextures = Find("glGenTextures");
    decltype(&glGetError) GetError = Find("glGetError");
    decltype(&glGetIntegerv) GetIntegerv = Find("glGetIntegerv");
    decltype(&glGetString) GetString = Find("glGetString");
    decltype(&glHint) Hint = Find("glHint");
    decltype(&glLineWidth) LineWidth = Find("glLineWidth");
    decltype(&glLoadIdentity) LoadIdentity = Find("glLoadIdentity");
    decltype(&glMatrixMode) MatrixMode = Find("glMatrixMode");
    decltype(&glOrtho) Ortho = Find("glOrtho");
    decltype(&glReadPixels) ReadPixels = Find("glReadPixels");
    decltype(&glScissor) Scissor = Find("glScissor");
    decltype(&glTexCoordPointer) TexCoordPointer = Find("glTexCoordPointer");
    decltype(&glTexImage2D) TexImage2D = Find("glTexImage2D");
    decltype(&glTexParameteri) TexParameteri = Find("glTexParameteri");
    decltype(&glVertexPointer) VertexPointer = Find("glVertexPointer");
    decltype(&glViewport) Viewport = Find("glViewport");

    // GL_ARB_framebuffer_object
    PFNGLBINDFRAMEBUFFERPROC BindFramebuffer = Find("glBindFramebuffer");
    PFNGLCHECKFRAMEBUFFERSTATUSPROC CheckFramebufferStatus = Find("glCheckFramebufferStatus");
    PFNGLDELETEFRAMEBUFFERSPROC DeleteFramebuffers = Find("glDeleteFramebuffers");
    PFNGLFRAMEBUFFERTEXTURE2DPROC FramebufferTexture2D = Find("glFramebufferTexture2D");
    PFNGLGENFRAMEBUFFERSPROC GenFramebuffers = Find("glGenFramebuffers");

    void DiscardErrors() const {
        constexpr int kKindsOfError = 8;  // a lost context may report for ever
        for (int i = 0; i < kKindsOfError && GetError() != GL_NO_ERROR; ++i) {
        }
    }
};

// Not before a context has been made.
inline const YGlFunctions& YGl() {
    static const YGlFunctions functions;
    return functions;
}
