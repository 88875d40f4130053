/*
 * Puts each question to the driver anew and keeps no answer, so a context must be current. Answers
 * begin at 0, which stays if the driver refuses. A kernel's group size is asked axis by axis, its
 * total at once.
 */
#include "engine/graphics/device/CardLimits.h"

#include "engine/graphics/device/GL.h"

namespace Engine {

static int Ask(GLenum what) {
    GLint answer = 0;
    glGetIntegerv(what, &answer);
    return answer;
}

static int AskGroup(GLuint axis) {
    GLint answer = 0;
    glGetIntegeri_v(GL_MAX_COMPUTE_WORK_GROUP_SIZE, axis, &answer);
    return answer;
}

CardLimits::GroupSize CardLimits::GetMaxComputeGroupSize() {
    return {AskGroup(0), AskGroup(1), AskGroup(2), Ask(GL_MAX_COMPUTE_WORK_GROUP_INVOCATIONS)};
}
int CardLimits::GetComputeBuffers() { return Ask(GL_MAX_COMPUTE_SHADER_STORAGE_BLOCKS); }
int CardLimits::GetVertexBuffers() { return Ask(GL_MAX_VERTEX_SHADER_STORAGE_BLOCKS); }

} // namespace Engine
