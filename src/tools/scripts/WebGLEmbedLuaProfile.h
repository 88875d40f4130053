#pragma once

#include "engine/object/Type.h"

namespace Client {

// Collects what scripts measure, one event a line, and sends it as a file in the trace event format. There are two streams, cpu and memory.
class WebGLEmbedLuaProfile : public Sys::Object {
    ENGINE_TYPE(WebGLEmbedLuaProfile, Sys::Object)

public:
    static void Profile(const std::string& content, bool isCpu);                         // a JSON object with a comma behind it
    static void Report(const std::string& url, const std::string& fileName, bool isCpu); // empties the stream
    static int GetCacheSize() { return cacheSize; } // twice the characters that have come since the last report

    static std::string Concat(bool isCpu);                                         // the document; the stream is empty afterwards
    static void SaveFile(const std::string& fileName, const std::string& content); // below "BundleCache"

private:
    static inline int cacheSize = 0;
};

} // namespace Client
