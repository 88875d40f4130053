#pragma once

#include "engine/object/Type.h"

namespace Engine::Networking {

// Receives the body of an answer piece by piece, each in the step in which it has come. Handlers may send, abort and dispose of any request
// there. An error that they raise fails their own request.
class DownloadHandler : public Sys::Object {
    ENGINE_TYPE(DownloadHandler, Sys::Object)

public:
    static constexpr int64_t enoughForMemory = 64 * 1024 * 1024;
    static constexpr int64_t enoughForABundle = INT32_MAX; // no list of sizes can name a larger one

    bool isDone = false; // all of the body is there and used
    std::string error;   // what the handler found wrong with it

    virtual std::string_view GetData() const { return {}; } // empty unless it keeps the body
    std::string GetText() const;                            // as UTF-8, whatever the server sent; without a byte-order mark
    virtual void Dispose() {}                               // lets go of what it holds

protected:
    virtual bool WantsErrorPages() const { return false; }                 // bodies of answers with status 400 and above
    virtual void ReceiveContentLength([[maybe_unused]] int64_t length) {}  // once, before all else, if the server reports it
    virtual bool ReceiveData([[maybe_unused]] std::string_view bytes) = 0; // false ends the request
    virtual void CompleteContent() {}                                      // that was all
    virtual bool IsReady() { return true; }                                // false while other threads work on it
    virtual void Finish() {}                                               // waits for them; raises if the body is of no use

    // An earlier request may have left a piece of the body.
    virtual int64_t Resume() { return 0; } // as the request is sent; how many bytes are here, so that it asks for the rest
    virtual void BeginAnew() {}            // all comes instead of the rest
    virtual bool Fits() { return true; }   // before `Finish`: else piece and rest have been dropped, and all is asked for
    virtual void GiveUp() {}               // the request has failed

    // The longest body in bytes. The request ends at a longer one, and the handler is disposed of. Whoever keeps the body in memory must
    // have a limit, as a server may send without end.
    int64_t longest = INT64_MAX;
    size_t largestPiece = SIZE_MAX;

private:
    friend class WebRequest;
    std::string contentType;
};

// Keeps the body, those of error pages as well. What is large belongs in a file.
class DownloadHandlerBuffer : public DownloadHandler {
    ENGINE_TYPE(DownloadHandlerBuffer, DownloadHandler)

public:
    explicit DownloadHandlerBuffer(int64_t longestBody = enoughForMemory) { longest = longestBody; }
    std::string_view GetData() const override { return data; }
    void Dispose() override { data = {}; }

private:
    std::string data;

    bool WantsErrorPages() const override { return true; }
    bool ReceiveData(std::string_view bytes) override {
        data += bytes;
        return true;
    }
};

// For handlers of the client's own: they override `ReceiveContentLength`, `ReceiveData` and `CompleteContent`.
class DownloadHandlerScript : public DownloadHandler {
    ENGINE_TYPE(DownloadHandlerScript, DownloadHandler)

public:
    explicit DownloadHandlerScript(int size = 0) { // of the largest piece; 0: any
        if (size > 0) largestPiece = static_cast<size_t>(size);
    }

protected:
    bool ReceiveData(std::string_view) override { return true; }
};

} // namespace Engine::Networking
