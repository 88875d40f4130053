#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// The bridge to the phone's Java classes. Elsewhere `SdkLayer` answers for them.
//     Class("com.kestrom.android.DeviceTool")->Call<std::string>("getDeviceID")
// Calls run at once, on the calling thread. An error in Java arrives as an exception with its text.
namespace Engine::Java {

class Object;
class Listener;

// Null, or the C++ type for Java's type of the same width. Objects are shared, because they cross threads.
using Value = std::variant<std::monostate, bool, int32_t, int64_t, float, double, std::string, std::vector<std::string>,
                           std::vector<std::byte>, std::shared_ptr<Object>, std::shared_ptr<Listener>>;

// Converts numbers into each other, and null into an empty text. Raises if the value has any other type.
template <class T> T As(const Value& value) {
    return std::visit(
        [](const auto& held) -> T {
            using Held = std::decay_t<decltype(held)>;
            constexpr bool areNumbers =
                std::is_arithmetic_v<T> && std::is_arithmetic_v<Held> && std::is_same_v<T, bool> == std::is_same_v<Held, bool>;
            if constexpr (std::is_same_v<Held, T>)
                return held;
            else if constexpr (areNumbers)
                return static_cast<T>(held);
            else if constexpr (std::is_same_v<Held, std::monostate> && std::is_same_v<T, std::string>)
                return {};
            else
                throw std::invalid_argument("a Java value of another type");
        },
        value);
}

// An object or, for its static members, a class.
class Object {
public:
    virtual ~Object() = default;

    template <class R = void, class... A> R Call(const std::string& method, const A&... arguments) {
        const Value result = CallMethod(method, {Value(arguments)...});
        if constexpr (!std::is_void_v<R>) return As<R>(result);
    }
    template <class T> T Get(const std::string& field) { return As<T>(GetField(field)); }
    virtual void Set(const std::string& field, const Value& value) = 0;

protected:
    virtual Value CallMethod(const std::string& method, const std::vector<Value>& arguments) = 0;
    virtual Value GetField(const std::string& field) = 0;
};

// Stands for an object of a Java interface. Called on Java's threads, so it may only hand its arguments on to the main thread.
class Listener {
public:
    const std::string interfaceName;

    explicit Listener(std::string interfaceName) : interfaceName(std::move(interfaceName)) {}
    virtual ~Listener() = default;
    virtual void Called(std::string_view method, const std::vector<Value>& arguments) = 0;
};

std::shared_ptr<Object> Class(const std::string& fullName);
std::shared_ptr<Object> Activity();               // the program's own window and rights
void RunOnUiThread(std::function<void()> action); // soon

} // namespace Engine::Java
