#pragma once

#include "engine/object/Type.h"

namespace Client {

// Collects measurements of scripts, one event a line, and sends them in the trace event format. There are two streams, cpu and memory.
class WebGLEmbedLuaProfile : public Sys::Object {
    ENGINE_TYPE(WebGLEmbedLuaProfile, Sys::Object)

public:
    static void Profile(const std::string& content, bool isCpu);                         // a JSON object followed by a comma
    static void Report(const std::string& url, const std::string& fileName, bool isCpu); // empties the stream
    static int GetCacheSize() { return cacheSize; } // twice the number of characters since the last report

    static std::string Concat(bool isCpu);                                         // returns the document and empties the stream
    static void SaveFile(const std::string& fileName, const std::string& content); // below "BundleCache"

private:
    static inline int cacheSize = 0;
};

} // namespace Client
