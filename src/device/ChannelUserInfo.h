#pragma once

#include "engine/object/Type.h"

namespace Kestrom {

// The player's role, with the data that the channel's services need.
class ChannelUserInfo : public Sys::Object {
    ENGINE_TYPE(ChannelUserInfo, Sys::Object)

public:
    int ZoneID = 0;
    std::string ZoneName;
    int RoleID = 0;
    std::string RoleName;
    int RoleLevel = 0, Currency = 0, Diamond = 0, VIP = 0;
    std::string GuildName, UserID;
    int64_t CreateTime = 0;
    std::string ProductName, ProductDesc, Ratio, paramStr, RoleCapability;

    std::string GetJson() const;
};

} // namespace Kestrom
