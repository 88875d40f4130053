#pragma once

#include "script/MemberCalls.h"

// Scripts see a type through a table of lines in `src/binding/`:
//     static void Bind(ClassTable<MoveableObject>& type) {
//         type.Function("Height", &MoveableObject::Height)
//             .Variable("isWalkFree", &MoveableObject::isWalkFree);
//     }
//     EXPOSE(ClassTable, MoveableObject)
// Lines of one name are overloads, tried in their order.

namespace Script {

// One type as scripts know it. It is made once in a process from the lines of its tables; each script state builds its tables from it.
struct Class {
    enum class Form : uint8_t { Objects, Struct, Library, Enumeration };

    Form form;
    std::string fullName;
    const Engine::Type* type = nullptr;   // Objects
    const ValueType* value = nullptr;     // Struct
    const ValueType* baseValue = nullptr; // Struct, if it has one
    const Engine::Enumeration* enumeration = nullptr;
    bool isSealed = false; // errors show its type code instead of its name
    bool hasEquality = false;
    std::vector<Member*> members;                          // first overloads only
    std::vector<std::pair<std::string, double>> constants; // also the values of an enumeration
    std::vector<std::pair<const char*, const ValueType*>> delegates;

    const Class* Base() const; // the nearest base with a table

    static const Class* Find(std::string_view fullName);
    static const Class* Of(const Engine::Type& type); // its own or that of the nearest base
    static const std::vector<Class*>& All();
};

class TableBase {
public:
    explicit TableBase(Class& lines) : lines(lines) {}

protected:
    Class& lines;
    bool isPlain = false; // applies to the next lines

    template <class F>
    void Add(const char* name, Role role, bool hasObject, int count, const Parameter* parameters, int (*call)(lua_State*, const Member&),
             F target) {
        static_assert(sizeof(F) <= sizeof(Member::target));
        Member member{name, role, hasObject, static_cast<uint8_t>(count), parameters, call, {}};
        std::memcpy(member.target, &target, sizeof(F));
        constexpr bool isVariable = !std::is_member_function_pointer_v<F> && !std::is_function_v<std::remove_pointer_t<F>>;
        member.isPlain = isPlain || isVariable;
        AddMember(member);
    }
    void AddMember(const Member& member);
    void AddFields(const Engine::Type& type, std::string_view names);
    void AddNoConstructor();
};

// The forms in which an overloaded function of T can match a signature.
template <class T, class S> struct Overload;
template <class T, class R, class... A> struct Overload<T, R(A...)> {
    using Method = R (T::*)(A...);
    using ConstMethod = R (T::*)(A...) const;
    using Static = R (*)(A...);
};

// The table of a class or a struct.
template <class T> class ClassTable : public TableBase {
public:
    using TableBase::TableBase;

    // Marks all following lines as members that never call scripts, not even by an event. Compiled Lua then calls those with only numbers,
    // booleans and vectors six times as fast. Variables without functions are plain anyway.
    ClassTable& Plain() {
        isPlain = true;
        return *this;
    }

    // Adds a method, a static function or a lambda without captures. The last two count as methods if their first parameter is a `T&`.
    template <class S> ClassTable& Function(const char* name, typename Overload<T, S>::Method method) {
        return AddMethod(name, Role::Function, method);
    }
    template <class S> ClassTable& Function(const char* name, typename Overload<T, S>::ConstMethod method) {
        return AddMethod(name, Role::Function, method);
    }
    template <class S> ClassTable& Function(const char* name, typename Overload<T, S>::Static function) {
        return AddFunction(name, Role::Function, function);
    }
    template <class F>
    requires(!std::is_function_v<F>) ClassTable& Function(const char* name, F function) {
        return AddCallable(name, Role::Function, function);
    }

    // Adds `New`. For components this explains how to make them.
    template <class... A> ClassTable& Constructor() {
        if constexpr (std::is_base_of_v<Sys::Object, T>)
            return AddFunction(
                "New", Role::Constructor, +[](A... a) { return Engine::New<T>(static_cast<A&&>(a)...); });
        else
            return AddFunction(
                "New", Role::Constructor, +[](A... a) { return T(static_cast<A&&>(a)...); });
    }
    // Adds `New`, which calls a function.
    template <class F> ClassTable& Constructor(F make) { return AddCallable("New", Role::Constructor, make); }
    ClassTable& NoConstructor() {
        AddNoConstructor();
        return *this;
    }

    // Adds fields that the class describes for scenes, under the same names: .Fields("distance speed decay")
    ClassTable& Fields(std::string_view names) {
        AddFields(T::StaticType(), names);
        return *this;
    }
    // Adds a field, or the methods or functions with a `T&` that read and write it.
    template <class V, class Owner>
    requires(!std::is_function_v<V>) ClassTable& Variable(const char* name, V Owner::*field) {
        ReadOnly(name, field);
        return WriteOnly(name, field);
    }
    template <class G, class S> ClassTable& Variable(const char* name, G get, S set) {
        AddCallable(name, Role::Get, get);
        return AddCallable(name, Role::Set, set);
    }
    template <class G> ClassTable& ReadOnly(const char* name, G get) {
        if constexpr (std::is_member_object_pointer_v<G>)
            return AddField(name, Role::Get, get);
        else
            return AddCallable(name, Role::Get, get);
    }
    template <class S> ClassTable& WriteOnly(const char* name, S set) {
        if constexpr (std::is_member_object_pointer_v<S>)
            return AddField(name, Role::Set, set);
        else
            return AddCallable(name, Role::Set, set);
    }

    // Adds a member of the class, not of objects: a static variable, or functions that read and write it.
    template <class V>
    requires(!std::is_function_v<V>) ClassTable& Static(const char* name, V* variable) {
        using S = Signature<V, V>;
        Add(name, Role::StaticGet, false, 0, S::parameters, &GetVariable<std::remove_const_t<V>>, variable);
        if constexpr (!std::is_const_v<V>) Add(name, Role::StaticSet, false, 1, S::parameters, &SetVariable<V>, variable);
        return *this;
    }
    template <class G>
    requires(!std::is_pointer_v<G> || std::is_function_v<std::remove_pointer_t<G>>) ClassTable& Static(const char* name, G get) {
        return AddCallable(name, Role::StaticGet, get);
    }
    template <class G, class S> ClassTable& Static(const char* name, G get, S set) {
        AddCallable(name, Role::StaticGet, get);
        return AddCallable(name, Role::StaticSet, set);
    }
    ClassTable& Constant(const char* name, double number) {
        lines.constants.emplace_back(name, number);
        return *this;
    }

    // Adds a delegate to which scripts can only add functions, and remove them.
    template <class D, class Owner> ClassTable& Event(const char* name, D Owner::*field) {
        D T::*own = field;
        Add(name, Role::Get, true, 0, Signature<D>::parameters, &PushEvent, own);
        Add(name, Role::Set, true, 1, Signature<void, D>::parameters, &ChangeEvent<D>, own);
        return *this;
    }
    template <class D> ClassTable& StaticEvent(const char* name, D* event) {
        Add(name, Role::StaticGet, false, 0, Signature<D>::parameters, &PushEvent, event);
        Add(name, Role::StaticSet, false, 1, Signature<void, D>::parameters, &ChangeStaticEvent<D>, event);
        return *this;
    }
    // Adds the constructor function of a delegate type, under the type's own name.
    template <class D> ClassTable& Constructs(const char* name) {
        lines.delegates.emplace_back(name, &delegateType<D>);
        return *this;
    }

    // x[index]
    template <class G> ClassTable& Index(G get) { return AddCallable("get_Item", Role::Indexer, get); }
    template <class G, class S> ClassTable& Index(G get, S set) {
        Index(get);
        return AddCallable("set_Item", Role::Indexer, set);
    }

    // Names the first base of a struct, whose members it inherits.
    template <class B> ClassTable& Base() {
        static_assert(std::is_base_of_v<B, T>);
        lines.baseValue = &valueType<B>;
        return *this;
    }
    // Makes `==` call `Equals`. Engine objects and structs have this anyway.
    ClassTable& Equality() {
        lines.hasEquality = true;
        return *this;
    }
    ClassTable& Sealed() {
        lines.isSealed = true;
        return *this;
    }

private:
    template <class F> ClassTable& AddCallable(const char* name, Role role, F function) {
        if constexpr (std::is_member_function_pointer_v<F>)
            return AddMethod(name, role, function);
        else if constexpr (std::is_class_v<F>)
            return AddFunction(name, role, +function);
        else
            return AddFunction(name, role, function);
    }
    template <class Owner, class R, class... A> ClassTable& AddMethod(const char* name, Role role, R (Owner::*method)(A...)) {
        R (T::*own)(A...) = method;
        Add(name, role, true, sizeof...(A), Signature<R, A...>::parameters, &CallMethod<SharedAs<R>, SharedAs<A>...>, own);
        return *this;
    }
    template <class Owner, class R, class... A> ClassTable& AddMethod(const char* name, Role role, R (Owner::*method)(A...) const) {
        R (T::*own)(A...) const = method;
        Add(name, role, true, sizeof...(A), Signature<R, A...>::parameters, &CallMethod<SharedAs<R>, SharedAs<A>...>, own);
        return *this;
    }
    template <class R, class... A> ClassTable& AddFunction(const char* name, Role role, R (*function)(A...)) {
        Add(name, role, false, sizeof...(A), Signature<R, A...>::parameters, &CallFunction<SharedAs<R>, SharedAs<A>...>, function);
        return *this;
    }
    template <class R, class... A> ClassTable& AddFunction(const char* name, Role role, R (*function)(T&, A...)) {
        Add(name, role, true, sizeof...(A), Signature<R, A...>::parameters, &CallWithObject<SharedAs<R>, SharedAs<A>...>, function);
        return *this;
    }
    template <class R, class... A> ClassTable& AddFunction(const char* name, Role role, R (*function)(const T&, A...)) {
        Add(name, role, true, sizeof...(A), Signature<R, A...>::parameters, &CallWithObject<SharedAs<R>, SharedAs<A>...>, function);
        return *this;
    }
    // Events remain parts of their object, as scripts add listeners to them.
    template <class V> static constexpr auto GetterOf() {
        if constexpr (std::is_base_of_v<Engine::EngineEventBase, V>)
            return &GetPart<V>;
        else
            return &GetField<SharedAs<V>>;
    }
    template <class V, class Owner> ClassTable& AddField(const char* name, Role role, V Owner::*field) {
        V T::*own = field;
        using Value = std::remove_const_t<V>;
        if (role == Role::Get)
            Add(name, role, true, 0, Signature<Value>::parameters, GetterOf<Value>(), own);
        else if constexpr (!std::is_const_v<V>)
            Add(name, role, true, 1, Signature<void, V>::parameters, &SetField<SharedAs<V>>, own);
        return *this;
    }
};

// A table of static members only. Scripts get no objects of `T`.
template <class T> class LibraryTable : public ClassTable<T> {
public:
    using ClassTable<T>::ClassTable;
};

// Registers a table. The members of one type may be spread over several tables.
struct Exposure {
    Class::Form form;
    const char* fullName; // null: that of the type
    const Engine::Type& (*type)() = nullptr;
    ValueType* value = nullptr;
    void (*bind)(Class&) = nullptr;
    const Engine::Enumeration& (*enumeration)() = nullptr;
    const char* values = nullptr; // of an enumeration; null: all
    const Exposure* const next = first;
    static inline constinit const Exposure* first = nullptr;

    Exposure(Class::Form form, const char* fullName, const Engine::Type& (*type)(), ValueType* value, void (*bind)(Class&));
    Exposure(const char* fullName, const Engine::Enumeration& (*enumeration)(), const char* values = nullptr);
};
template <class Table> struct ExposureOf;
template <class T> struct ExposureOf<ClassTable<T>> : Exposure {
    ExposureOf(void (*bind)(Class&), const char* fullName = nullptr) : Exposure(GetForm(), fullName, GetType(), GetValue(), bind) {}

private:
    static constexpr bool hasType = std::is_base_of_v<Sys::Object, T>;
    static constexpr Class::Form GetForm() { return hasType ? Class::Form::Objects : Class::Form::Struct; }
    static constexpr auto GetType() -> const Engine::Type& (*)() {
        if constexpr (hasType)
            return &T::StaticType;
        else
            return nullptr;
    }
    static constexpr ValueType* GetValue() {
        if constexpr (hasType)
            return nullptr;
        else
            return &valueType<T>;
    }
};
template <class T> struct ExposureOf<LibraryTable<T>> : Exposure {
    ExposureOf(void (*bind)(Class&), const char* fullName) : Exposure(Class::Form::Library, fullName, nullptr, nullptr, bind) {}
};

} // namespace Script

// Stands after the `Bind` function of a table: EXPOSE(ClassTable, MoveableObject). Structs and libraries give their full name.
#define EXPOSE(Table, T, ...)                                                                                                              \
    static const ::Script::ExposureOf<::Script::Table<T>> SCRIPT_UNIQUE(exposed, __COUNTER__)([](::Script::Class& lines) {                 \
        ::Script::Table<T> table(lines);                                                                                                   \
        Bind(table);                                                                                                                       \
    } __VA_OPT__(, ) __VA_ARGS__);

// An enumeration needs no table: EXPOSE_ENUM("Engine.LogType", LogType). Scripts see all values that ENGINE_ENUM names, or only those that
// are listed: EXPOSE_ENUM_VALUES("QingGongState", QingGongState, None, Up, Down)
#define EXPOSE_ENUM(fullName, E)                                                                                                           \
    static const ::Script::Exposure SCRIPT_UNIQUE(exposed, __COUNTER__)(fullName, &::Script::Conversion<E>::Type);
#define EXPOSE_ENUM_VALUES(fullName, E, ...)                                                                                               \
    static const ::Script::Exposure SCRIPT_UNIQUE(exposed, __COUNTER__)(fullName, &::Script::Conversion<E>::Type, #__VA_ARGS__);
