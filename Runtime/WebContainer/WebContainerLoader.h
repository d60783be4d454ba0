#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/Threads/Mutex.h"
#include "Runtime/Threads/Semaphore.h"
#include "Runtime/Threads/Thread.h"
#include "Runtime/WebContainer/ChunkPool.h"
#include "Runtime/WebContainer/FileStream.h"
#include "Runtime/WebContainer/WebContainerHeader.h"

/// Turns the bytes of a web container, as they are downloaded, into its files, on a thread of its own:
///     auto* loader = new WebContainerLoader(url, version, crc);
///     loader->Retain();
///     loader->Feed(bytes, length, false); ... // until IsDone
///     loader->Release();
/// One thread feeds and updates it; any may retain and release it.
class WebContainerLoader : public Labeled<MemLabel::File> {
public:
    /// With a URL, the files go to the download cache if it can take them. A CRC of 0 means no check.
    explicit WebContainerLoader(std::string cacheURL = {}, int32_t version = 0, uint32_t expectedCRC = 0);
    WebContainerLoader(const WebContainerLoader&) = delete;

    void Retain();
    void Release(); // the last one stops the download and destroys the loader
    void SetPriority(int priority) { m_Worker.SetPriority(priority); }

    /// The bytes received since the last call; complete with the last ones. Waits while the worker is far behind.
    void Feed(const void* data, size_t length, bool complete);
    /// All files are there, or those of the levels to start with, or none will come.
    bool IsDone() const { return m_Failed || m_Finished || (m_Ready && !m_ExpectedCRC); }
    void Update();        // once a frame: finds out which levels are complete
    void WaitAndUpdate(); // until all that was fed is unpacked; the last bytes must have been

    bool HasError() const { return m_Failed; }
    const std::string& GetError() const; // empty while there is none
    const WebContainerHeader* GetHeader() const { return m_HeaderParsed ? &m_Header : nullptr; }
    const FileStream* GetStream() const { return m_StreamReady ? m_Stream.get() : nullptr; }
    bool IsCached() const { return m_Cached; }
    const std::string& GetURL() const { return m_URL; }
    int32_t GetVersion() const { return m_Version; }
    int GetLevelsAvailable() const { return m_LevelsAvailable; }

    int32_t assetBundleID = 0; // of the bundle made from this download, for those who make bundles

private:
    friend void UpdateAllLoaders();
    friend void AbortAllLoaders();

    struct Chunk {
        ChunkBuffer buffer;
        size_t fill = 0;
    };
    ~WebContainerLoader();
    void RequestAbort();
    void Push(Chunk chunk);

    void Work();
    void ProcessChunks();
    Chunk Pop();
    void Process(std::span<const uint8_t> data);
    void ParseHeader(std::span<const uint8_t> data);
    void BeginStream(std::span<const uint8_t> data);
    void CreateStreamAndWrite(std::span<const uint8_t> data);
    void End();
    void TakeStreamError();
    void Fail(const std::string& error);

    const std::string m_URL;
    const int32_t m_Version;
    const uint32_t m_ExpectedCRC;
    int m_References = 0;
    MemberList<WebContainerLoader>::Node m_Registered;

    // The feeding thread's own.
    Chunk m_Filling;
    int m_LevelsAvailable = 0;
    std::atomic<bool> m_Ready = false;

    // On their way to the worker. m_Work has a signal for each, and one more for the end or an abort; m_Room has one
    // for each that there may still be.
    Vector<Chunk, MemLabel::File> m_Chunks;
    Mutex m_ChunksLock;
    Semaphore m_Work, m_Room;
    std::atomic<bool> m_AbortRequested = false;

    // The worker's own, until the flag says that others may read it.
    WebContainerHeader m_Header;
    std::atomic<bool> m_HeaderParsed = false;
    std::unique_ptr<FileStream> m_Stream;
    std::atomic<bool> m_StreamReady = false;
    std::atomic<bool> m_Cached;
    std::string m_Error;
    std::atomic<bool> m_Failed = false;
    std::atomic<bool> m_Finished = false; // all files are there and checked
    std::atomic<bool> m_Stopped = false;

    Thread m_Worker{"UlmarWeb"}; // last: it ends before the rest goes
};

void UpdateAllLoaders(); // once a frame
void AbortAllLoaders();  // when the engine ends: frees what downloads share as well
