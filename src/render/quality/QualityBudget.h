#pragma once

#include "engine/object/Actions.h"

#include <map>
#include <optional>

namespace Client {

// Shares what a device can afford among payloads, which are things that can be switched off. The most important ones are on. The caller
// chooses what a unit of the budget is.
class QualityBudget : public Sys::Object {
    ENGINE_TYPE(QualityBudget, Sys::Object)

public:
    class PayloadHandle : public Sys::Object {
        ENGINE_TYPE(PayloadHandle, Sys::Object)

    private:
        friend class QualityBudget;
        int priority = 0, cost = 0;
        bool isOn = false;
        std::optional<bool> told; // what its callbacks have heard
        Sys::Action<> enable, disable;
    };

    explicit QualityBudget(int budget) : budget(budget) {}

    int GetBudget() const { return budget; }
    int64_t GetPayload() const { return payload; } // costs of those that are on

    // Calls one of the two functions at once, and again whenever the state changes. Payloads with a lower priority are switched off first;
    // among equals, the oldest.
    Ref<PayloadHandle> AddPayload(int priority, int cost, Sys::Action<> enable, Sys::Action<> disable);
    void RemovePayload(PayloadHandle* handle); // what it leaves free counts from the next change on
    void SetBudget(int budget);

private:
    using Payloads = std::vector<Ref<PayloadHandle>>; // in the order of their coming
    using Table = std::map<int, Payloads>;            // by priority; no list is empty

    int budget;
    int64_t payload = 0;
    Table on, off;
    Sys::Action<> running; // the callback that is being called

    Table& TableOf(const PayloadHandle& handle) { return handle.isOn ? on : off; }
    void Put(const Ref<PayloadHandle>& handle);
    bool Take(const PayloadHandle& handle); // false if it isn't here
    void Switch(Ref<PayloadHandle> handle, Payloads& changed);
    void Downgrade(int64_t target, Payloads& changed);
    void Upgrade(Payloads& changed);
    void Tell(const Payloads& changed);
};

} // namespace Client
