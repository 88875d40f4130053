#pragma once

#include "assets/downloads/DownloadBuffer.h"

namespace Client {

// The buffers that downloads share. Scripts make as many as they like, of the sizes that they choose.
struct DownloadBufferMgr {
    static inline int MinWriteSize = 1024; // bytes; fewer are written only if the ring is nearly full
    static inline float WriteCD = 0;       // seconds between two writes of a buffer, divided by its priority
    static inline bool IsDebug = false;    // every download that fails is logged, and an overlay shows the others

    static void CreateBuffer(int size);
    // A free one: the smallest that is large enough, else the largest. Without any, one that writes straight through.
    static Ref<DownloadBuffer> GetBuffer(int size);

    // Their downloads fail. Free ones go first; fewer than one: all of that size.
    static void DestoryBuffer(int size, int count = 0);
    static void DestoryAllBuffer(bool isGameStop = false); // then nobody is told
    static void OnGameStop() { DestoryAllBuffer(true); }

    static std::span<const Ref<DownloadBuffer>> All(); // in order of making
    static void Update();                              // once a frame
};

} // namespace Client
