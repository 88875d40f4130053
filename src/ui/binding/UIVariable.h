#pragma once

#include "assets/AssetID.h"
#include "engine/object/Actions.h"

#include <optional>

namespace Kestrom {

enum class UIVariableType { Boolean = 0, Integer = 1, Float = 2, String = 3, Asset = 4 };
ENGINE_ENUM(UIVariableType, Boolean, Integer, Float, String, Asset)

// A named value of a screen. Scripts set it, and the binds below the screen's table follow. It has a field for each kind of value; `type`
// names the one that counts. Writing the same value again notifies nobody.
class UIVariable : public Sys::Object {
    ENGINE_TYPE(UIVariable, Sys::Object)

public:
    // What content says of it.
    struct Authored {
        std::string name;
        UIVariableType type = UIVariableType::Boolean;
        bool booleanValue = false;
        int64_t integerValue = 0;
        float floatValue = 0;
        std::string stringValue;
        AssetID assetValue;

        static void Describe(TypeBuilder<Authored>& type);
    };

    struct InTable;

    Sys::Action<> OnValueChanged, OnValueInitialized; // after the setters; after the initialisers

    UIVariable() = default;
    explicit UIVariable(const Authored& authored);
    Authored ToAuthored() const;

    const std::optional<std::string>& GetName() const { return name; } // empty unless content has named it
    UIVariableType GetVariableType() const { return type; }
    bool GetBoolean() const { return booleanValue; }
    int GetInteger() const { return static_cast<int>(integerValue); } // the low 32 bits
    int64_t GetInteger64() const { return integerValue; }
    float GetFloat() const { return floatValue; }
    const std::optional<std::string>& GetString() const { return stringValue; }
    const AssetID& GetAsset() const { return assetValue; }

    void SetBoolean(bool value) { Write(booleanValue, value, OnValueChanged); }
    void SetInteger(int64_t value) { Write(integerValue, value, OnValueChanged); }
    void SetFloat(float value) { Write(floatValue, value, OnValueChanged); }
    void SetString(const std::optional<std::string>& value) { Write(stringValue, value, OnValueChanged); }
    void SetAsset(const AssetID& value) { Write(assetValue, value, OnValueChanged); }
    void ResetAsset() { SetAsset({}); }
    void InitBoolean(bool value) { Write(booleanValue, value, OnValueInitialized); }
    void InitInteger(int64_t value) { Write(integerValue, value, OnValueInitialized); }
    void InitFloat(float value) { Write(floatValue, value, OnValueInitialized); }
    void InitString(const std::optional<std::string>& value) { Write(stringValue, value, OnValueInitialized); }

    // Turns a value into one of the variable's type. Raises an error if a text can't be read as one, and leaves assets alone.
    template <class V> void SetValue(const V& value) { Convert(value, OnValueChanged); }
    template <class V> void InitValue(const V& value) { Convert(value, OnValueInitialized); }

    bool HasValue() const { return type != UIVariableType::String || stringValue; }
    // The value that counts, as text.
    std::string ToText(std::string_view format = {}) const;

private:
    std::optional<std::string> name, stringValue;
    UIVariableType type = UIVariableType::Boolean;
    bool booleanValue = false;
    int64_t integerValue = 0;
    float floatValue = 0;
    AssetID assetValue;
    int tables = 0; // that have it

    static void JoinTable(const void* variable);
    static void LeaveTable(const void* variable);
    template <class T> static void Write(T& field, const T& value, const Sys::Action<>& event) {
        if (field == value) return;
        field = value;
        Raise(event);
    }
    void Convert(bool value, const Sys::Action<>& event);
    void Convert(int64_t value, const Sys::Action<>& event);
    void Convert(float value, const Sys::Action<>& event);
    void Convert(const std::optional<std::string>& value, const Sys::Action<>& event);
};

// A table's own reference. Scripts' listeners hold the variables that they read, so the last table that lets go of one takes them off it.
struct UIVariable::InTable : Reference<UIVariable, &UIVariable::JoinTable, &UIVariable::LeaveTable> {
    using Reference::Reference;
    InTable(const Ref<UIVariable>& variable) : Reference(variable.Get()) {}
    operator Ref<UIVariable>() const { return Get(); }
};

} // namespace Kestrom
