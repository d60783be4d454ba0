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
    /// With a URL, the files go to the download cache, if that can take them. A CRC of 0 means no check.
    explicit WebContainerLoader(std::string cacheURL = {}, int32_t version = 0, uint32_t expectedCRC = 0);
    WebContainerLoader(const WebContainerLoader&) = delete;

    void Retain();
    void Release(); // the last reference stops the download and destroys the loader
    void SetPriority(int priority) { m_Worker.SetPriority(priority); }

    /// Takes the bytes received since the last call; complete is true for the last ones. Blocks while the worker is far
    /// behind.
    void Feed(const void* data, size_t length, bool complete);
    /// True if all files or those of the first levels are complete, or after an error.
    bool IsDone() const { return m_Failed || m_Finished || (m_Ready && !m_ExpectedCRC); }
    void Update();        // called once a frame: checks which levels are complete
    void WaitAndUpdate(); // blocks until everything is unpacked; after the last Feed

    bool HasError() const { return m_Failed; }
    const std::string& GetError() const; // "" without an error
    const WebContainerHeader* GetHeader() const { return m_HeaderParsed ? &m_Header : nullptr; }
    const FileStream* GetStream() const { return m_StreamReady ? m_Stream.get() : nullptr; }
    bool IsCached() const { return m_Cached; }
    const std::string& GetURL() const { return m_URL; }
    int32_t GetVersion() const { return m_Version; }
    int GetLevelsAvailable() const { return m_LevelsAvailable; }

    int32_t assetBundleID = 0; // instance ID of the bundle made from this download; set by AssetBundle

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

    // Used by the feeding thread
    Chunk m_Filling;
    int m_LevelsAvailable = 0;
    std::atomic<bool> m_Ready = false;

    // The queue to the worker. m_Work has one signal per chunk, and one for the end or an abort; m_Room has one signal
    // for each chunk that may still be filled.
    Vector<Chunk, MemLabel::File> m_Chunks;
    Mutex m_ChunksLock;
    Semaphore m_Work, m_Room;
    std::atomic<bool> m_AbortRequested = false;

    // Written by the worker. Each flag is set once other threads may read the member before it.
    WebContainerHeader m_Header;
    std::atomic<bool> m_HeaderParsed = false;
    std::unique_ptr<FileStream> m_Stream;
    std::atomic<bool> m_StreamReady = false;
    std::atomic<bool> m_Cached;
    std::string m_Error;
    std::atomic<bool> m_Failed = false;
    std::atomic<bool> m_Finished = false; // all files are complete and checked
    std::atomic<bool> m_Stopped = false;

    Thread m_Worker{"UlmarWeb"}; // last, so that the thread ends before other members are destroyed
};

void UpdateAllLoaders(); // once a frame
void AbortAllLoaders();  // called when the engine ends; also frees shared buffers
