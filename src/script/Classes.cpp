/*
 * Turns the registered `Exposure` objects into `Class` records and builds from these the Lua
 * tables through which scripts reach members. Exposures link themselves into a list when they are
 * constructed; the first use of `Records` runs their bind functions, and `AddMember` chains the
 * overloads. In a state, `MakeClasses` must run first; then `PushClass` builds a class on first
 * demand, its base before it. `Builder` leaves a class table whose own metatable leads to the
 * metatable of the objects, which `PushMetatable` finds for a type.
 */
#include "engine/object/Type.h"
#include "engine/object/maths/Maths.h"
#include "script/ClassTable.h"
#include "script/Lua.h"
#include "script/RuntimeClasses.h"

#include <deque>
#include <map>
#include <unordered_map>

namespace Script {

namespace {

// The lines of all tables, put together once in a process.
struct Records {
    // A deque, as its elements don't move when it grows: the maps, `ValueType::table` and
    // `Member::owner` keep pointers to them, and the keys of `byName` are views of their names.
    std::deque<Class> classes;
    std::vector<Class*> all;
    std::map<std::string_view, Class*> byName;
    std::unordered_map<const Engine::Type*, Class*> byType;

    static const Records& Get() {
        // Built by the first call, so all exposures must be linked by then. Bind functions must
        // not ask for a class, as that would enter this initialization again.
        static const Records records;
        return records;
    }

private:
    Records() {
        // The newest exposure comes first. Between source files the order of static objects is not
        // fixed, so overloads spread over several files have no sure order.
        for (const Exposure* exposure = Exposure::first; exposure; exposure = exposure->next) {
            Class& type = ClassOf(*exposure);
            if (exposure->enumeration)
                AddValues(type, exposure->values);
            else
                exposure->bind(type);
        }
        // Only now are the chains of overloads complete, as a later table may add to an earlier
        // type.
        for (Class& type : classes)
            for (Member* member : type.members) SetTestFrom(*member);
    }

    Class& ClassOf(const Exposure& exposure) {
        const Engine::Type* type = exposure.type ? &exposure.type() : nullptr;
        const std::string_view name = exposure.fullName ? std::string_view(exposure.fullName) : type->fullName;
        // A second table for a known name adds its lines to the same record; form and type remain
        // those of the first.
        if (const auto known = byName.find(name); known != byName.end()) return *known->second;
        Class& made = classes.emplace_back(Class{exposure.form, std::string(name), type, exposure.value});
        all.push_back(&made);
        byName[made.fullName] = &made;
        if (type) byType[type] = &made;
        if (exposure.value) exposure.value->table = &made;
        if (exposure.enumeration) made.enumeration = &exposure.enumeration();
        return made;
    }

    static void AddValues(Class& type, const char* names) {
        if (!names) {
            for (const auto& [name, number] : type.enumeration->values) type.constants.emplace_back(name, number);
            return;
        }
        for (std::string_view list = names; !list.empty();) {
            const std::string_view name = list.substr(0, list.find(','));
            // For "None, Up" the name None has 4 characters and 6 are removed, which leaves "Up".
            // `min` stops at the end after the last name. Each comma must be followed by exactly
            // one blank.
            list.remove_prefix(std::min(list.size(), name.size() + 2)); // and a blank
            const auto* value = type.enumeration->Find(name);
            if (!value) throw std::logic_error(type.fullName + " has no value " + std::string(name));
            type.constants.emplace_back(name, value->number);
        }
    }

    // Overloads with equally many arguments are told apart from the first parameter in which they differ. 0 is the object, which a method
    // has and a static function of the same name lacks.
    static void SetTestFrom(Member& first) {
        for (Member* member = &first; member; member = member->next) {
            // One past the last parameter: nothing to test as long as no other overload takes as
            // many arguments.
            member->testFrom = member->count + 1;
            for (const Member* other = &first; other; other = other->next) {
                if (other == member || other->count + other->hasObject != member->count + member->hasObject) continue;
                // Starts at 1 if both or neither take an object, as `parameters[0]` is the result;
                // otherwise it stays 0 and the loop is skipped. For (number, text) and (number,
                // boolean) it stops at 2.
                uint8_t same = other->hasObject == member->hasObject;
                while (same && same <= member->count && member->parameters[same] == other->parameters[same]) ++same;
                member->testFrom = std::min(member->testFrom, same);
            }
        }
    }
};

// The functions by which Lua finds members. Getters are tried first, in flat lists that include those of the bases. Those of a class may be
// constants. Calls are tail calls, so that errors name the script's line.
constexpr const char* lookup = R"lua(
    local type, rawset, error, tostring, pairs, warn = type, rawset, error, tostring, pairs, ...

    local function missing(get, name, key)
        error(name .. (get[key] and "." .. key .. " is read only" or " has no variable " .. tostring(key)), 2)
    end

    local function ofObjects(class, get, set, name)
        local item, setItem = class.get_Item, class.set_Item
        local function index(object, key)
            local getter = get[key]
            if getter then return getter(object) end
            return class[key]
        end
        local function newindex(object, key, value)
            local setter = set[key]
            if setter then return setter(object, value) end
            return missing(get, name, key)
        end
        if not item then return index, newindex end
        if class[".keys"] then -- are texts: what is no member is a key
            return function(object, key)
                local value = index(object, key)
                if value == nil then return item(object, key) end
                return value
            end, newindex
        end
        return function(object, key)
            if type(key) == "number" then return item(object, key) end
            return index(object, key)
        end, function(object, key, value)
            if type(key) == "number" and setItem then return setItem(object, key, value) end
            return newindex(object, key, value)
        end
    end

    local function ofClass(base, get, set, name)
        return function(class, key)
            local getter = get[key]
            if type(getter) == "function" then return getter() end
            return getter or base and base[key]
        end, function(class, key, value)
            local setter = set[key]
            if setter then return setter(value) end
            if get[key] then return missing(get, name, key) end
            rawset(class, key, value)
            for known in pairs(set) do
                if known:lower() == tostring(key):lower() then return warn(name .. " has no variable " .. tostring(key) .. ", but " .. known) end
            end
        end
    end

    return ofObjects, ofClass
)lua";

void SetMember(lua_State* state, int table, const char* name, const Member& member) {
    PushMember(state, member);
    lua_setfield(state, table, name);
}

// Pushes a table of getters or setters, starting with those of the base. The base's own table is in its metatable under the same name.
void PushInherited(lua_State* state, int baseMetatable, const char* name) {
    lua_newtable(state);
    if (!baseMetatable) return;
    lua_getfield(state, baseMetatable, name);
    // A class without static getters and setters, its own or inherited, has no such list in its
    // metatable.
    if (lua_istable(state, -1)) {
        for (lua_pushnil(state); lua_next(state, -2);) {
            // The key is doubled, since `lua_rawset` takes one and `lua_next` needs the other. The
            // stack is then new list, base list, key, key, value, so -5 is the new list.
            lua_pushvalue(state, -2);
            lua_insert(state, -2);
            lua_rawset(state, -5);
        }
    }
    lua_pop(state, 1);
}

int Warn(lua_State* state) { return WarnHere(state, lua_tostring(state, 1)), 0; }

// `x.this[1]` is `x[1]`.
int GetThis(lua_State* state) { return lua_settop(state, 1), 1; }

int IntToEnum(lua_State* state) {
    const auto* type = static_cast<const Engine::Enumeration*>(lua_touserdata(state, lua_upvalueindex(1)));
    return PushEnumeration(state, Engine::Maths::Saturate<int64_t>(lua_tonumber(state, 1)), *type);
}

// Builds the tables of one class. Those of the base are built first, in whatever order modules name them.
class Builder {
public:
    Builder(lua_State* state, const Class& type) : state(state), type(type) {}

    // Leaves the class table on the stack.
    void Build() {
        luaL_checkstack(state, 30, nullptr);
        const Class* baseType = type.Base();
        if (baseType)
            PushClass(state, *baseType);
        else
            lua_pushnil(state);
        base = lua_gettop(state);

        lua_newtable(state);
        table = lua_gettop(state);
        // Entered while still empty, so that a request for this class during the build finds this
        // table and doesn't start another build.
        Note();
        if (!baseType || !lua_getmetatable(state, base)) lua_pushnil(state);
        const int baseOfClass = baseType ? lua_gettop(state) : 0;
        if (baseType)
            lua_getfield(state, baseOfClass, "objects");
        else
            lua_pushnil(state);
        const int baseOfObjects = baseType ? lua_gettop(state) : 0;

        lua_newtable(state);
        classMetatable = lua_gettop(state);
        lua_newtable(state);
        metatable = lua_gettop(state);
        // The four lists start as copies of the base's, so own members added later replace
        // inherited ones of the same name, with all their overloads.
        PushInherited(state, baseOfClass, "get");
        staticGetters = lua_gettop(state);
        PushInherited(state, baseOfClass, "set");
        staticSetters = lua_gettop(state);
        PushInherited(state, baseOfObjects, "get");
        getters = lua_gettop(state);
        PushInherited(state, baseOfObjects, "set");
        setters = lua_gettop(state);

        AddMembers();
        AddConstants();
        FinishClass();
        // Must follow `FinishClass`: the object lookup reads `get_Item`, `set_Item` and `.keys`
        // from the class table, and inherited ones are found only through its metatable.
        if (type.form == Class::Form::Objects || type.form == Class::Form::Struct) FinishObjects();
        lua_settop(state, table);
        lua_remove(state, base);
    }

private:
    lua_State* const state;
    const Class& type;
    // Absolute stack indices, valid until `Build` cuts the stack. The slot of `base` holds nil if
    // there is no base.
    int base = 0, table = 0, classMetatable = 0, metatable = 0, staticGetters = 0, staticSetters = 0, getters = 0, setters = 0;

    // Links the record to its class table, and the table to the record.
    void Note() {
        PushKept(state, kept.classes);
        lua_pushlightuserdata(state, const_cast<Class*>(&type));
        lua_pushvalue(state, table);
        lua_rawset(state, -3);
        lua_pushvalue(state, table);
        lua_pushlightuserdata(state, const_cast<Class*>(&type));
        lua_rawset(state, -3);
        lua_pop(state, 1);
    }

    void AddMembers() {
        for (const Member* member : type.members) {
            switch (member->role) {
            case Role::Get: SetMember(state, getters, member->name, *member); break;
            case Role::Set: SetMember(state, setters, member->name, *member); break;
            case Role::StaticGet: SetMember(state, staticGetters, member->name, *member); break;
            case Role::StaticSet: SetMember(state, staticSetters, member->name, *member); break;
            case Role::Indexer:
                lua_pushcfunction(state, GetThis);
                lua_setfield(state, getters, "this");
                // Getter and setter share this role and are told apart by the first letter of
                // get_Item and set_Item.
                SetMember(state, table, member->name[0] == 'g' ? ".geti" : ".seti", *member);
                // `parameters[1]` is the index. With text keys, the lookup asks the members first
                // and takes what it doesn't find as a key; otherwise only numbers reach the
                // indexer.
                if (member->parameters[1].kind == Kind::Text) lua_pushboolean(state, true), lua_setfield(state, table, ".keys");
                [[fallthrough]];
            default: SetMember(state, table, member->name, *member);
            }
            // Lua looks for metamethods such as `__add` in the metatable itself, not through
            // `__index`.
            if (member->name[0] == '_' && member->name[1] == '_') SetMember(state, metatable, member->name, *member);
        }
    }

    void AddConstants() {
        // Constants sit among the static getters as plain values. `ofClass` calls a getter only if
        // it is a function, and an assignment finds the name there and reports it as read only.
        for (const auto& [name, number] : type.constants) {
            if (type.enumeration)
                PushEnumeration(state, static_cast<int64_t>(number), *type.enumeration);
            else
                lua_pushnumber(state, number);
            lua_setfield(state, staticGetters, name.c_str());
        }
        if (type.enumeration) {
            lua_pushlightuserdata(state, const_cast<Engine::Enumeration*>(type.enumeration));
            lua_pushcclosure(state, IntToEnum, 1);
            lua_setfield(state, table, "IntToEnum");
        }
        for (const auto& [name, delegate] : type.delegates) {
            PushDelegateConstructor(state, *delegate);
            lua_setfield(state, table, name);
        }
    }

    void SetLookup(int into, int function, int first, int get, int set) {
        // The kept function is `ofClass` or `ofObjects`. It returns index and newindex, so
        // `__newindex` lies on top and is stored first. `first` is the base for a class, but the
        // class table for objects.
        lua_rawgeti(state, LUA_REGISTRYINDEX, function);
        lua_pushvalue(state, first);
        lua_pushvalue(state, get);
        lua_pushvalue(state, set);
        lua_pushlstring(state, type.fullName.data(), type.fullName.size());
        lua_call(state, 4, 2);
        lua_setfield(state, into, "__newindex");
        lua_setfield(state, into, "__index");
        lua_pushvalue(state, get);
        lua_setfield(state, into, "get");
        lua_pushvalue(state, set);
        lua_setfield(state, into, "set");
    }

    void FinishClass() {
        if (type.hasEquality || type.form == Class::Form::Struct || (type.type && type.type->Is(Engine::Object::StaticType()))) {
            PushKept(state, kept.equal);
            lua_setfield(state, table, "__eq");
        }
        lua_pushnil(state);
        // Tests for any static getter or setter: `lua_next` takes the nil and pushes a key and a
        // value, or nothing if the table is empty. So there are two values to pop only on success.
        if (lua_next(state, staticGetters) || (lua_pushnil(state), lua_next(state, staticSetters))) {
            lua_pop(state, 2);
            SetLookup(classMetatable, kept.classLookup, base, staticGetters, staticSetters);
            if (type.enumeration) { // it has only constants
                lua_pushvalue(state, staticGetters);
                lua_setfield(state, classMetatable, "__index");
            }
        } else if (!lua_isnil(state, base)) {
            // The lists include inherited entries, so the base has no static ones either, and a
            // plain chain of tables is enough.
            lua_pushvalue(state, base);
            lua_setfield(state, classMetatable, "__index");
        }
        lua_pushvalue(state, metatable);
        lua_setfield(state, classMetatable, "objects");
        lua_pushvalue(state, classMetatable);
        lua_setmetatable(state, table);
    }

    void FinishObjects() {
        SetLookup(metatable, kept.objectLookup, table, getters, setters);
        for (const auto& [name, function] : {std::pair{"__gc", kept.drop}, {"__tostring", kept.text}, {"__eq", kept.equal}}) {
            PushKept(state, function);
            lua_setfield(state, metatable, name);
        }
        PushKept(state, kept.text);
        // The class table has its metatable by now, so a `__newindex` there handles this; it
        // stores names without getter or setter by `rawset`.
        lua_setfield(state, table, "__tostring");
        PushKept(state, kept.metatables);
        lua_pushlightuserdata(state,
                              type.type ? const_cast<void*>(static_cast<const void*>(type.type)) : const_cast<ValueType*>(type.value));
        lua_pushvalue(state, metatable);
        lua_rawset(state, -3);
        lua_pushvalue(state, metatable);
        lua_pushboolean(state, true);
        lua_rawset(state, -3);
        lua_pop(state, 1);
    }
};

} // namespace

Exposure::Exposure(Class::Form form, const char* fullName, const Engine::Type& (*type)(), ValueType* value, void (*bind)(Class&))
    : form(form), fullName(fullName), type(type), value(value), bind(bind) {
    if (value) value->fullName = fullName;
    // `next` took the old head in its initializer. `first` is constinit, so it is null before the
    // first constructor runs, in whichever source file.
    first = this;
}
Exposure::Exposure(const char* fullName, const Engine::Enumeration& (*enumeration)(), const char* values)
    : form(Class::Form::Enumeration), fullName(fullName), enumeration(enumeration), values(values) {
    first = this;
}

void TableBase::AddMember(const Member& line) {
    // Members are linked by address, and a deque keeps these when it grows.
    static std::deque<Member> members;
    Member& member = members.emplace_back(line);
    member.owner = &lines;
    for (Member* known : lines.members) {
        // Names are compared as text, since equal literals may have different addresses. A getter
        // and a setter of one name differ in role and stay apart.
        if (known->role != member.role || std::string_view(known->name) != member.name) continue;
        while (known->next) known = known->next;
        known->next = &member;
        return;
    }
    lines.members.push_back(&member);
}

void TableBase::AddNoConstructor() {
    // The first entry is the result, the second takes whatever arguments a script passes, so that
    // the call gets as far as the message.
    static constexpr Parameter parameters[] = {{Kind::Any}, {Kind::Rest}};
    AddMember({"New",
               Role::Constructor,
               false,
               1,
               parameters,
               [](lua_State*, const Member& self) -> int { throw std::runtime_error(self.owner->fullName + " is made with AddComponent"); },
               {}});
}

const Class* Class::Base() const {
    if (baseValue) return baseValue->table;
    if (form == Form::Struct) return Of(Sys::Object::StaticType()); // boxed structs have the members of `Sys.Object`
    if (!type || !type->base) return nullptr;
    // Starts at the base, as `Of(*type)` would find this class itself.
    return Of(*type->base);
}

const Class* Class::Find(std::string_view fullName) {
    const auto& byName = Records::Get().byName;
    const auto found = byName.find(fullName);
    return found == byName.end() ? nullptr : found->second;
}

const Class* Class::Of(const Engine::Type& type) {
    const auto& byType = Records::Get().byType;
    for (const Engine::Type* one = &type; one; one = one->base)
        if (const auto found = byType.find(one); found != byType.end()) return found->second;
    return nullptr;
}

const std::vector<Class*>& Class::All() { return Records::Get().all; }

void MakeClasses(lua_State* state) {
    lua_newtable(state);
    kept.classes = Keep(state);
    luaL_loadbuffer(state, lookup, std::strlen(lookup), "=(members)");
    lua_pushcfunction(state, Warn);
    lua_call(state, 1, 2);
    // `ofClass` was returned last and is on top, so it is kept first.
    kept.classLookup = Keep(state);
    kept.objectLookup = Keep(state);
}

void PushClass(lua_State* state, const Class& type) {
    PushKept(state, kept.classes);
    lua_pushlightuserdata(state, const_cast<Class*>(&type));
    lua_rawget(state, -2);
    lua_remove(state, -2);
    if (!lua_isnil(state, -1)) return;
    lua_pop(state, 1);
    Builder(state, type).Build();
}

const Class* ClassAt(lua_State* state, int at) {
    PushKept(state, kept.classes);
    // `at` must be an absolute index, as the kept table now lies on top. For a value that is no
    // class table the lookup gives nil, and `lua_touserdata` turns that into null.
    lua_pushvalue(state, at);
    lua_rawget(state, -2);
    const auto* type = static_cast<const Class*>(lua_touserdata(state, -1));
    lua_pop(state, 2);
    return type;
}

// Metatables of handles are found by the exact type, so the result for each type is kept.
void PushMetatable(lua_State* state, const Engine::Type& type) {
    PushKept(state, kept.metatables);
    lua_pushlightuserdata(state, const_cast<Engine::Type*>(&type));
    lua_rawget(state, -2);
    if (lua_isnil(state, -1)) {
        lua_pop(state, 1);
        // Some base must have a table, since the result of `Of` is not tested here. A type without
        // a table of its own gets the metatable of its nearest base.
        const Class& known = *Class::Of(type);
        PushClass(state, known);
        lua_getmetatable(state, -1);
        lua_getfield(state, -1, "objects");
        // Puts the metatable for objects in the place of the class table, so that only it remains
        // above the kept table.
        lua_replace(state, -3);
        lua_pop(state, 1);
        lua_pushlightuserdata(state, const_cast<Engine::Type*>(&type));
        lua_pushvalue(state, -2);
        lua_rawset(state, -4);
    }
    lua_remove(state, -2);
}

void PushMetatable(lua_State* state, const ValueType& type) {
    if (type.table) {
        PushClass(state, *type.table);
        lua_getmetatable(state, -1);
        lua_getfield(state, -1, "objects");
        lua_replace(state, -3);
        lua_pop(state, 1);
    } else {
        PushMetatable(state, Box::StaticType());
    }
}

} // namespace Script
