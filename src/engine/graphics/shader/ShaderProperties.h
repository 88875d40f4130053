#pragma once

#include "engine/graphics/shader/ShaderValues.h"
#include "engine/object/maths/Color.h"
#include "engine/object/maths/Matrix4x4.h"

namespace Engine {

// A property or keyword by its name or by its id.
struct PropertyName {
    int id;

    PropertyName(int id) : id(id) {}
    PropertyName(const char* name) : id(ShaderNames::Id(name)) {}
    PropertyName(const std::string& name) : id(ShaderNames::Id(name)) {}
    PropertyName(std::string_view name) : id(ShaderNames::Id(name)) {}
};

// Values and keywords, as code sets and reads them. A value that was never set reads as 0 or null.
class ShaderProperties {
public:
    void SetFloat(PropertyName name, float value) { values.SetNumbers(name.id, {&value, 1}); }
    void SetInt(PropertyName name, int value) { SetFloat(name, static_cast<float>(value)); } // exact up to 16,777,216
    void SetColor(PropertyName name, const Color& value) { values.SetNumbers(name.id, {&value.r, 4}); }
    void SetVector(PropertyName name, const Vector4& value) { values.SetNumbers(name.id, {&value.x, 4}); }
    void SetMatrix(PropertyName name, const Matrix4x4& value) { values.SetNumbers(name.id, value.values); }
    void SetFloatArray(PropertyName name, std::span<const float> list) { values.SetNumbers(name.id, list); }
    void SetVectorArray(PropertyName name, std::span<const Vector4> list) { SetArray(name, list); }
    void SetMatrixArray(PropertyName name, std::span<const Matrix4x4> list) { SetArray(name, list); }
    void SetTexture(PropertyName name, Texture* texture) { values.SetTexture(name.id, texture); } // null: as if it was never set
    void SetTextureScale(PropertyName name, const Vector2& scale);
    void SetTextureOffset(PropertyName name, const Vector2& offset);
    void SetBuffer(PropertyName name, GraphicsBuffer* buffer) { values.SetBuffer(name.id, buffer); }
    void SetConstantBuffer(PropertyName name, GraphicsBuffer* buffer, uint32_t offset, uint32_t size) {
        values.SetConstantBuffer(name.id, buffer, offset, size);
    }

    float GetFloat(PropertyName name) const { return Read<float>(name); }
    int GetInt(PropertyName name) const { return Maths::ToInt(GetFloat(name)); }
    Color GetColor(PropertyName name) const { return Read<Color>(name); }
    Vector4 GetVector(PropertyName name) const { return Read<Vector4>(name); }
    Matrix4x4 GetMatrix(PropertyName name) const { return Read<Matrix4x4>(name); }
    std::span<const float> GetNumbers(PropertyName name) const; // of an array, until the next change
    Texture* GetTexture(PropertyName name) const;
    Vector2 GetTextureScale(PropertyName name) const;
    Vector2 GetTextureOffset(PropertyName name) const;

    void EnableKeyword(PropertyName keyword) { SetKeyword(keyword, true); }
    void DisableKeyword(PropertyName keyword) { SetKeyword(keyword, false); }
    void SetKeyword(PropertyName keyword, bool isOn) { values.SetKeyword(keyword.id, isOn); }
    bool IsKeywordEnabled(PropertyName keyword) const { return values.HasKeyword(keyword.id); }

    void Clear() { values.Clear(); } // of values and keywords
    const ShaderValues& GetValues() const { return values; }

protected:
    ShaderValues values;

    ~ShaderProperties() = default;
    virtual const ShaderValues* Declared() const { return nullptr; } // what else is read where nothing was set

private:
    template <class T> void SetArray(PropertyName name, std::span<const T> list) {
        values.SetNumbers(name.id, {reinterpret_cast<const float*>(list.data()), list.size_bytes() / sizeof(float)});
    }
    template <class T> T Read(PropertyName name) const {
        T value;
        Copy(name, {reinterpret_cast<float*>(&value), sizeof(T) / sizeof(float)});
        return value;
    }
    void Copy(PropertyName name, std::span<float> to) const; // the rest becomes 0
    Vector4 GetScaleOffset(PropertyName texture) const;
};

// Values for every shader that finds them nowhere else. They last beyond the frame; changes take effect at once.
struct GlobalProperties final : ShaderProperties {
    using ShaderProperties::values;

    static GlobalProperties& Get();
};

} // namespace Engine
