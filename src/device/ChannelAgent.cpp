#include "device/ChannelAgent.h"

namespace Kestrom {

namespace Java = Engine::Java;

Java::Object& ChannelAgent::Agent() {
    static const auto agent = Java::Class("com.kestrom.channel.ChannelAgent")->Call<std::shared_ptr<Java::Object>>("getInstance");
    return *agent;
}

} // namespace Kestrom
