#pragma once

#include "core/Signal.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/ScriptBehaviour.h"
#include "ui/binding/UIVariable.h"

#include <map>

// A screen's tables: scripts find by name what the screen's author has put there, instead of walking its objects. Names are case-sensitive;
// of two equal ones the first counts.

namespace Kestrom {

class UIVariableTable : public ScriptBehaviour {
    ENGINE_TYPE(UIVariableTable, ScriptBehaviour)

public:
    std::vector<UIVariable::InTable> variables; // replacing them after the first search changes nothing

    Ref<UIVariable> FindVariable(const std::string& name); // null if there is no such variable

private:
    std::vector<UIVariable::Authored> authored;
    std::optional<std::map<std::string, UIVariable::InTable>> lookup;

    void BeforeStore();
    void AfterRestore();
    void OnCreate() override; // binds below start, also on inactive objects
};

class UINameTable : public ScriptBehaviour {
    ENGINE_TYPE(UINameTable, ScriptBehaviour)

public:
    struct BindPair {
        std::string Name;
        Ref<SceneObject> Widget;

        static void Describe(TypeBuilder<BindPair>& type);
    };
    using Lookup = std::map<std::string, Ref<SceneObject>>;

    const Lookup& GetLookup();
    SceneObject* Find(const std::string& name);
    bool Add(const std::string& name, SceneObject* widget);         // false if the name is taken
    int GetCount() const { return static_cast<int>(binds.size()); } // of what the author has named
    const BindPair& GetBindPair(int index) const;                   // raises if there is none

private:
    std::vector<BindPair> binds;
    std::optional<Lookup> lookup;
};

class UIEventTable : public ScriptBehaviour {
    ENGINE_TYPE(UIEventTable, ScriptBehaviour)

public:
    Signal* GetEventSignal(const std::string& name); // null if there is no such event
    Ref<SignalHandle> ListenEvent(const std::string& name, const SignalDelegate& callback);
    void ClearEvent(const std::string& name);
    void ClearAllEvents();

private:
    std::vector<std::string> events;
    std::map<std::string, Signal> signals;

    Signal* Expect(const std::string& name, std::string_view intention);
};

} // namespace Kestrom

namespace Client {

// Materials, sprites and whatever else a template wants to give to scripts.
class ObjectRefTable : public ScriptBehaviour {
    ENGINE_TYPE(ObjectRefTable, ScriptBehaviour)

public:
    struct BindPair {
        std::string Name;
        Ref<Object> Asset;

        static void Describe(TypeBuilder<BindPair>& type);
    };

    Object* Find(const std::string& name);
    bool Add(const std::string& name, Object* asset); // false if the name is taken

private:
    std::vector<BindPair> binds;
    std::optional<std::map<std::string, Ref<Object>>> lookup;

    std::map<std::string, Ref<Object>>& GetLookup();
};

} // namespace Client
