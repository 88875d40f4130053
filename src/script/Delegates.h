#pragma once

#include "script/Function.h"

#include <cstring>

namespace Script {

// A script function as the target of delegates, perhaps with a table as its first argument. While a bridge is alive, the same function and
// table share it, so that delegates made from them are equal.
class Bridge final : public Sys::Object {
    ENGINE_TYPE(Bridge, Sys::Object)

public:
    const Reference function, self;

    static Engine::Ref<Bridge> Of(const Reference& function, const Reference& self = {});

private:
    friend struct Engine::TypeAccess;
    Bridge(const Reference& function, const Reference& self) : function(function), self(self) {}
    ~Bridge() override;
};

template <class Signature> struct BridgeCode;
template <class R, class... A> struct BridgeCode<R(A...)> {
    static R Call(Sys::Object& target, A... arguments) {
        const auto& bridge = static_cast<const Bridge&>(target);
        Invocation call(bridge.function);
        if (bridge.self) call.Push(Table(bridge.self));
        (call.Push(Pack<A>(arguments)), ...);
        call.Run(!std::is_void_v<R>);
        if constexpr (!std::is_void_v<R>) return call.template Result<R>();
    }
    static R Nothing(A...) {
        if constexpr (std::is_void_v<R>)
            return;
        else if constexpr (formOf<R> == Kind::Struct)
            return R();
        else {
            R zero; // the defaults of a quaternion and a colour are not all zero
            std::memset(static_cast<void*>(&zero), 0, sizeof(R));
            return zero;
        }
    }
    static ValueType::Code CallsScript() { return reinterpret_cast<ValueType::Code>(&Call); }
    static ValueType::Code DoesNothing() { return reinterpret_cast<ValueType::Code>(&Nothing); }
    static constexpr const Parameter* parameters = Signature<R, A...>::parameters;
    static constexpr uint8_t count = sizeof...(A);
};

template <class Signature> BridgeCode<Signature> BridgeCodeOf(const Engine::Delegate<Signature>&);
template <class Signature> Engine::Delegate<Signature> SignatureOf(const Engine::Delegate<Signature>&);

template <class D> inline constexpr bool isNamedDelegate = !std::is_same_v<D, decltype(SignatureOf(std::declval<const D&>()))>;

template <class D, class Code = decltype(BridgeCodeOf(std::declval<const D&>()))>
inline ValueType delegateType{CompilerText<D>(), &Code::CallsScript, &Code::DoesNothing, Code::parameters, Code::count, isNamedDelegate<D>};

template <IsDelegate D> struct Conversion<D> {
    static constexpr Parameter parameter{Kind::Delegate, nullptr, false, &delegateType<D>};
    static D Read(lua_State* state, int at, const Parameter& wanted) { return D(ReadDelegate(state, at, wanted)); }
    static int Push(lua_State* state, const D& value, const Parameter&) { return PushDelegate(state, value.List(), delegateType<D>); }
};

// Without a function the delegate does nothing and returns zero or null.
Engine::DelegateList MakeDelegate(const ValueType& type, const Reference& function, const Reference& self);

// Makes a delegate type known to scripts:
//     EXPOSE_DELEGATE("SrpEngine.Modules.NetClient.ConnectDelegate", NetClient::ConnectDelegate)
struct DelegateExposure {
    DelegateExposure(const char* fullName, ValueType& type);

    const char* const fullName;
    ValueType& type;
    const DelegateExposure* const next;
    static const DelegateExposure* first;

    static ValueType* Find(std::string_view fullName);
};

} // namespace Script

#define SCRIPT_JOIN(a, b) a##b
#define SCRIPT_UNIQUE(name, number) SCRIPT_JOIN(name, number)
#define EXPOSE_DELEGATE(fullName, ...)                                                                                                     \
    static const ::Script::DelegateExposure SCRIPT_UNIQUE(exposedDelegate, __COUNTER__)(fullName, ::Script::delegateType<__VA_ARGS__>);
