/*
 * Answers questions about the graphics device by asking OpenGL at each call, so a context must be
 * current on the calling thread. Supports is the exception, with fixed answers and one flag.
 */
#include "engine/graphics/GraphicsInfo.h"

#include "engine/graphics/device/GL.h"

namespace Engine {

static int Ask(GLenum what) {
    // Stays 0 if the query fails, as OpenGL then leaves it untouched.
    GLint answer = 0;
    glGetIntegerv(what, &answer);
    return answer;
}

static std::string AskText(GLenum what) {
    const GLubyte* answer = glGetString(what);
    // glGetString gives null on an error, from which no std::string may be made.
    return answer ? reinterpret_cast<const char*>(answer) : "";
}

bool GraphicsInfo::Supports(Feature feature) {
    switch (feature) {
    case Feature::LoadStoreActions: return hasLoadStoreActions;
    case Feature::AsyncCompute:
    case Feature::ReversedDepth: return false;
    // A feature added to the enum counts as supported unless it gets a case above.
    default: return true;
    }
}

GraphicsInfo::GroupSize GraphicsInfo::GetMaxComputeGroupSize() {
    GLint sizes[3] = {};
    for (GLuint axis = 0; axis < 3; ++axis) glGetIntegeri_v(GL_MAX_COMPUTE_WORK_GROUP_SIZE, axis, &sizes[axis]);
    // The total is a limit of its own on x * y * z, often far below the product of the three.
    return {sizes[0], sizes[1], sizes[2], Ask(GL_MAX_COMPUTE_WORK_GROUP_INVOCATIONS)};
}

int GraphicsInfo::GetComputeBuffers() { return Ask(GL_MAX_COMPUTE_SHADER_STORAGE_BLOCKS); }
int GraphicsInfo::GetVertexBuffers() { return Ask(GL_MAX_VERTEX_SHADER_STORAGE_BLOCKS); }
int GraphicsInfo::GetSupportedRenderTargetCount() { return Ask(GL_MAX_DRAW_BUFFERS); }
int GraphicsInfo::GetMaxCubemapSize() { return Ask(GL_MAX_CUBE_MAP_TEXTURE_SIZE); }
std::string GraphicsInfo::GetDeviceName() { return AskText(GL_RENDERER); }
std::string GraphicsInfo::GetDeviceVendor() { return AskText(GL_VENDOR); }
std::string GraphicsInfo::GetDeviceVersion() { return AskText(GL_VERSION); }

} // namespace Engine
