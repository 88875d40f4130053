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
    const bool isOn = fits || cost < room;
    if (isOn) Downgrade(int64_t{budget} - cost);
    Put(handle, isOn ? on : off);
    return handle;
}

void QualityBudget::RemovePayload(const PayloadHandle* handle) {
    if (handle && !Take(handle, on)) Take(handle, off);
}

void QualityBudget::SetBudget(int newBudget) {
    budget = newBudget;
    if (payload < budget) Upgrade();
    Downgrade(budget);
}

// Calls the callback last, as it may call anything here.
void QualityBudget::Put(const Ref<PayloadHandle>& handle, Table& into) {
    const bool isOn = &into == &on;
    into[handle->priority].push_back(handle);
    if (isOn) payload += handle->cost;
    Raise(isOn ? handle->enable : handle->disable);
}

bool QualityBudget::Take(const PayloadHandle* handle, Table& from) {
    const auto place = from.find(handle->priority);
    if (place == from.end() || !std::erase_if(place->second, [&](const auto& other) { return other.Get() == handle; })) return false;
    if (place->second.empty()) from.erase(place);
    if (&from == &on) payload -= handle->cost;
    return true;
}

void QualityBudget::Switch(Ref<PayloadHandle> handle, Table& from, Table& into) {
    Take(handle.Get(), from);
    Put(handle, into);
}

void QualityBudget::Downgrade(int64_t target) {
    while (payload > target && !on.empty()) Switch(on.begin()->second.front(), on, off);
}

// Keeps to the order: if the next payload does not fit, smaller ones behind it wait, too.
void QualityBudget::Upgrade() {
    while (!off.empty() && payload + off.rbegin()->second.front()->cost <= budget) Switch(off.rbegin()->second.front(), off, on);
}

} // namespace Client
