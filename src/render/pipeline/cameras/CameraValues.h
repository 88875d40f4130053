#pragma once

#include "engine/graphics/shader/ShaderProperties.h"

namespace SrpEngine {

// Values and keywords for all shaders that hold while one camera draws. Features set them from `ProcessStep::CameraRenderBegin` on. When
// the camera ends, the previous values are restored.
class CameraValues {
public:
    void SetFloat(PropertyName name, float value) { Keep(name).SetFloat(name, value); }
    void SetColor(PropertyName name, const Color& value) { Keep(name).SetColor(name, value); }
    void SetVector(PropertyName name, const Vector4& value) { Keep(name).SetVector(name, value); }
    void SetMatrix(PropertyName name, const Matrix4x4& value) { Keep(name).SetMatrix(name, value); }
    void SetTexture(PropertyName name, Texture* texture) { Keep(name).SetTexture(name, texture); }
    void SetKeyword(PropertyName keyword, bool isOn);

    void End(); // called by the pipeline

private:
    std::vector<int> names, keywords; // that were changed
    ShaderValues before;

    GlobalProperties& Keep(PropertyName name);
};

} // namespace SrpEngine
