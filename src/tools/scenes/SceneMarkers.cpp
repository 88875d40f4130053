/*
 * Registers the marker components of scenes with the engine and logs a camera's view-projection
 * matrix on request. Setting showMatrix leads, in the next frame, to GetAttachCameraMatrix, which
 * builds the matrix for ShowMatrix to print.
 */
#include "tools/scenes/SceneMarkers.h"

#include "engine/platform/Debug.h"

#include <charconv>

namespace Client {

ENGINE_DESCRIBE(GetCameraMatrix) { type.Field("showMatrix", &GetCameraMatrix::showMatrix); }
ENGINE_DESCRIBE(DrawColorBoxColider) { type.Field("_layer", &DrawColorBoxColider::layer).Field("Color", &DrawColorBoxColider::Color); }
ENGINE_DESCRIBE(SceneObjectAttachReplace) {}
ENGINE_DESCRIBE(SceneFlyCollider) {}

void GetCameraMatrix::GetAttachCameraMatrix() const {
    const Camera* camera = GetComponent<Camera>();
    if (!camera) return Debug::LogError("无法获得摄像机组件！");
    // Multiplied in this order, the matrix takes a world position first into camera space, then
    // into clip space.
    ShowMatrix(camera->GetProjectionMatrix() * camera->GetWorldToCameraMatrix());
}

void GetCameraMatrix::ShowMatrix(const Matrix4x4& matrix) {
    std::string text;
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 4; ++row) {
            // The largest float has 39 digits in fixed notation, so 64 characters hold it with its
            // sign.
            char digits[64]; // without exponent
            const auto end = std::to_chars(digits, digits + sizeof(digits), matrix(row, column), std::chars_format::fixed).ptr;
            text += (text.empty() ? "" : ", ") + std::string(digits, end);
        }
    Debug::LogWarning("Camera Matrix:\n" + text);
}

} // namespace Client
