/*
 * Opens Mesa's EGL without a window system and holds one OpenGL ES 3 context that is current
 * without a surface. The display is opened while the object is constructed. Each MakeContext ends
 * the previous context before it creates the next, and the destructor ends the last one.
 */
#include <epoxy/egl.h>
#include <fmt/format.h>

#include "engine/display/Surface.h"
#include "engine/gpu/Device.h"

namespace Qel {
namespace {

[[noreturn]] void Fail(std::string_view what) {
  throw GpuError(fmt::format("nothing can be drawn off-screen: {} (EGL error {:#x})", what, eglGetError()));
}

// It is never terminated: that unloads the driver, which the next context would only have to load again.
EGLDisplay OpenDisplay() {
  // This has to come before the next call: libepoxy aborts the program when a function that it
  // can't find is called.
  if (!epoxy_has_egl() || !epoxy_has_egl_extension(EGL_NO_DISPLAY, "EGL_MESA_platform_surfaceless")) {
    throw GpuError("nothing can be drawn off-screen: Mesa's EGL is not installed");
  }
  const EGLDisplay display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr);
  if (!eglInitialize(display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_ES_API)) Fail("the driver doesn't start");
  return display;
}

class OffscreenSurface final : public Surface {
 public:
  ~OffscreenSurface() override { EndContext(); }

  void MakeContext() override {
    EndContext();
    // Not every driver can report a lost context.
    constexpr EGLint WithResetNotice[] = {EGL_CONTEXT_MAJOR_VERSION, 3,
                                          EGL_CONTEXT_OPENGL_RESET_NOTIFICATION_STRATEGY_EXT,
                                          EGL_LOSE_CONTEXT_ON_RESET_EXT, EGL_NONE};
    constexpr EGLint Plain[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
    for (const EGLint* wishes : {WithResetNotice, Plain}) {
      // The plain wishes count only if the first attempt gave no context.
      if (!context) context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, wishes);
    }
    if (!context || !eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context)) Fail("there is no OpenGL ES 3");
  }

 private:
  void EndContext() {
    if (!context) return;
    // EGL puts off the destruction of a context that is still current, so it is released first.
    eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    eglDestroyContext(display, std::exchange(context, EGL_NO_CONTEXT));
  }

  const EGLDisplay display = OpenDisplay();
  EGLContext context = EGL_NO_CONTEXT;
};

}  // namespace

std::unique_ptr<Surface> Surface::OpenOffscreen() { return std::make_unique<OffscreenSurface>(); }

}  // namespace Qel
