#include "render/quality/QualityBudget.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(QualityBudget) {}
ENGINE_DESCRIBE(QualityBudget::PayloadHandle) {}

Ref<QualityBudget::PayloadHandle> QualityBudget::AddPayload(int priority, int cost, Sys::Action<> enable, Sys::Action<> disable) {
    const Ref<PayloadHandle> handle = New<PayloadHandle>();
    handle->priority = priority, handle->cost = cost;
    handle->enable = std::move(enable), handle->disable = std::move(disable);
    int64_t room = budget - payload;
    const bool fits = cost <= room;
    for (auto less = on.begin(); less != on.end() && less->first < priority; ++less)
        for (const Ref<PayloadHandle>& other : less->second) room += other->cost;
    handle->isOn = fits || cost < room;
    Payloads changed;
    if (handle->isOn) Downgrade(int64_t{budget} - cost, changed);
    Put(handle);
    changed.push_back(handle);
    Tell(changed);
    return handle;
}

void QualityBudget::RemovePayload(PayloadHandle* handle) {
    if (handle && Take(*handle)) handle->enable = handle->disable = {}; // they may hold the handle
}

void QualityBudget::SetBudget(int newBudget) {
    budget = newBudget;
    Payloads changed;
    if (payload < budget) Upgrade(changed);
    Downgrade(budget, changed);
    Tell(changed);
}

void QualityBudget::Put(const Ref<PayloadHandle>& handle) {
    TableOf(*handle)[handle->priority].push_back(handle);
    if (handle->isOn) payload += handle->cost;
}

bool QualityBudget::Take(const PayloadHandle& handle) {
    Table& table = TableOf(handle);
    const auto place = table.find(handle.priority);
    if (place == table.end() || !std::erase_if(place->second, [&](const auto& other) { return other.Get() == &handle; })) return false;
    if (place->second.empty()) table.erase(place);
    if (handle.isOn) payload -= handle.cost;
    return true;
}

void QualityBudget::Switch(Ref<PayloadHandle> handle, Payloads& changed) {
    Take(*handle);
    handle->isOn = !handle->isOn;
    Put(handle);
    changed.push_back(std::move(handle));
}

void QualityBudget::Downgrade(int64_t target, Payloads& changed) {
    while (payload > target && !on.empty()) Switch(on.begin()->second.front(), changed);
}

// Keeps to the order: if the next payload does not fit, smaller ones behind it wait, too.
void QualityBudget::Upgrade(Payloads& changed) {
    while (!off.empty() && payload + off.rbegin()->second.front()->cost <= budget) Switch(off.rbegin()->second.front(), changed);
}

// Comes last, as the callbacks may call anything here. So a payload may be switched back or removed before its turn.
void QualityBudget::Tell(const Payloads& changed) {
    const Ref<QualityBudget> self = this;
    for (const Ref<PayloadHandle>& handle : changed) {
        if (handle->told == handle->isOn) continue;
        handle->told = handle->isOn;
        const Sys::Action<> callback = handle->isOn ? handle->enable : handle->disable;
        if (!handle->isOn && callback == running) continue; // an effect that is being switched off has asked again, in vain
        const Sys::Action<> outer = std::exchange(running, callback);
        Raise(callback);
        running = outer;
    }
}

} // namespace Client
