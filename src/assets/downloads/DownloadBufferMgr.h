#pragma once

#include "assets/downloads/DownloadBuffer.h"

namespace Client {

// The buffers that downloads share. Scripts make as many as they like, of the sizes that they choose.
struct DownloadBufferMgr {
    static inline int MinWriteSize = 1024; // bytes; fewer are written only if the ring is nearly full
    static inline float WriteCD = 0;       // seconds between two writes of a buffer, divided by its priority
    static inline bool IsDebug = false;    // every download that fails is logged, and an overlay shows the others

    static void CreateBuffer(int size);
    // Returns the smallest free buffer that is large enough, else the largest. If none is free, a new one that writes straight through.
    static Ref<DownloadBuffer> GetBuffer(int size);

    // Downloads in these buffers fail. Free buffers are destroyed first. With a count below 1, all buffers of that size are.
    static void DestoryBuffer(int size, int count = 0);
    static void DestoryAllBuffer(bool isGameStop = false); // with `isGameStop` no callback is called
    static void OnGameStop() { DestoryAllBuffer(true); }

    static std::span<const Ref<DownloadBuffer>> All(); // in order of making
    static void Update();                              // once a frame
};

} // namespace Client
