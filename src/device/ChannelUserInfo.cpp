/*
 * Writes the role as one JSON object, member by member in a fixed order, and chooses for each
 * value whether it goes out as a bare number or as quoted text.
 */
#include "device/ChannelUserInfo.h"

#include "engine/data/Json.h"

namespace Kestrom {

ENGINE_DESCRIBE(ChannelUserInfo) {}

std::string ChannelUserInfo::GetJson() const {
    // dump() adds the quotes and escapes what JSON doesn't allow. With the replace handler,
    // invalid UTF-8 in a name becomes U+FFFD, where the default handler would throw.
    const auto quoted = [](const std::string& text) {
        return Json::Value(text).dump(-1, ' ', false, Json::Value::error_handler_t::replace);
    };
    // The values must be finished JSON, as they are inserted unchanged below. CreateTime is a
    // number in the class but a string in the result, so 1700000000 is sent within quotes.
    const std::pair<const char*, std::string> members[] = {{"ZoneID", std::to_string(ZoneID)},
                                                           {"ZoneName", quoted(ZoneName)},
                                                           {"RoleID", std::to_string(RoleID)},
                                                           {"RoleName", quoted(RoleName)},
                                                           {"RoleLevel", std::to_string(RoleLevel)},
                                                           {"Currency", std::to_string(Currency)},
                                                           {"Diamond", std::to_string(Diamond)},
                                                           {"VIP", std::to_string(VIP)},
                                                           {"GuildName", quoted(GuildName)},
                                                           {"UserID", quoted(UserID)},
                                                           {"CreateTime", quoted(std::to_string(CreateTime))},
                                                           {"ProductName", quoted(ProductName)},
                                                           {"ProductDesc", quoted(ProductDesc)},
                                                           {"Ratio", quoted(Ratio)},
                                                           {"paramStr", quoted(paramStr)},
                                                           {"roleCapability", quoted(RoleCapability)}};
    std::string json;
    // The first member brings the opening brace, the others a comma: ZoneID 3 and an empty
    // ZoneName give {"ZoneID": 3, "ZoneName": "" and the brace after the loop ends it.
    for (const auto& [key, value] : members) json += (json.empty() ? "{\"" : ", \"") + std::string(key) + "\": " + value;
    return json + "}";
}

} // namespace Kestrom
