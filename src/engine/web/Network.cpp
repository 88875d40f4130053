/*
 * Answers two questions from the system's list of network interfaces: a hardware address and the
 * kind of connection. The list has an entry for each address, so one interface can appear several
 * times.
 */
#include "engine/object/text/Text.h"
#include "engine/web/Socket.h"

#include <algorithm>
#include <ifaddrs.h>
#include <linux/if_packet.h>
#include <memory>
#include <net/if.h>
#include <string_view>

namespace Engine::Sockets {

namespace {

using Interfaces = std::unique_ptr<ifaddrs, void (*)(ifaddrs*)>;

Interfaces AllInterfaces() {
    ifaddrs* first = nullptr;
    // If this fails, first stays null: the loops then see no entries, and the callers return an
    // empty string or None.
    getifaddrs(&first);
    return {first, freeifaddrs};
}

// Modems of phones, by the names that their drivers use.
bool IsCarrier(std::string_view name) {
    return std::ranges::any_of(std::array{"rmnet", "ccmni", "wwan", "ppp"}, [&](const char* start) { return name.starts_with(start); });
}

} // namespace

std::string HardwareAddress() {
    const Interfaces interfaces = AllInterfaces();
    for (const ifaddrs* one = interfaces.get(); one; one = one->ifa_next) {
        // Entries of the packet family carry the hardware address; an entry may also have no
        // address at all.
        if (!one->ifa_addr || one->ifa_addr->sa_family != AF_PACKET) continue;
        const auto& link = reinterpret_cast<const sockaddr_ll&>(*one->ifa_addr);
        const std::span bytes(link.sll_addr, std::min<size_t>(link.sll_halen, sizeof link.sll_addr));
        // An address of nothing but zeros, as the loopback has, is passed over for the next one.
        if (std::ranges::any_of(bytes, [](unsigned char byte) { return byte != 0; })) return Hex(std::as_bytes(bytes), true);
    }
    return "";
}

Network Reachability() {
    const Interfaces interfaces = AllInterfaces();
    Network best = Network::None;
    for (const ifaddrs* one = interfaces.get(); one; one = one->ifa_next) {
        const bool hasAddress = one->ifa_addr && (one->ifa_addr->sa_family == AF_INET || one->ifa_addr->sa_family == AF_INET6);
        const bool isUp = (one->ifa_flags & IFF_UP) && (one->ifa_flags & IFF_RUNNING) && !(one->ifa_flags & IFF_LOOPBACK);
        // The greatest value of the enum wins, so the order of the interfaces does not matter.
        if (hasAddress && isUp) best = std::max(best, IsCarrier(one->ifa_name) ? Network::Carrier : Network::Other);
    }
    return best;
}

} // namespace Engine::Sockets
