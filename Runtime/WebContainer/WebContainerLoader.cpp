#include "Runtime/WebContainer/WebContainerLoader.h"
#include "Runtime/WebContainer/DiskCacheFileStream.h"
#include "Runtime/WebContainer/LzmaMemory.h"
#include <algorithm>
#include <cstring>

static constexpr int kMaxChunks = 9; // per loader, including the one that is being filled

static Mutex s_LoadersLock; // guards the list and the reference counts
static MemberList<WebContainerLoader> s_Loaders;

WebContainerLoader::WebContainerLoader(std::string cacheURL, int32_t version, uint32_t expectedCRC)
    : m_URL(std::move(cacheURL)),
      m_Version(version),
      m_ExpectedCRC(expectedCRC),
      m_Registered(this),
      m_Cached(!m_URL.empty()) {
    for (int i = 0; i < kMaxChunks; ++i) m_Room.Signal();
    {
        AutoLock lock(s_LoadersLock);
        s_Loaders.Add(m_Registered);
    }
    auto work = [](void* loader) -> void* {
        static_cast<WebContainerLoader*>(loader)->Work();
        return nullptr;
    };
    if (m_Worker.Run(work, this)) return;
    Fail("Could not start a thread for the downloaded web file.");
    m_Stopped = true;
}

WebContainerLoader::~WebContainerLoader() {
    RequestAbort();
    m_Worker.WaitForExit(false);
}

void WebContainerLoader::Retain() {
    AutoLock lock(s_LoadersLock);
    ++m_References;
}

void WebContainerLoader::Release() {
    {
        AutoLock lock(s_LoadersLock);
        if (--m_References > 0) return;
        m_Registered.Leave();
    }
    delete this;
}

void WebContainerLoader::RequestAbort() {
    m_AbortRequested = true;
    m_Work.Signal();
}

// ---- the feeding thread

void WebContainerLoader::Push(Chunk chunk) {
    {
        AutoLock lock(m_ChunksLock);
        m_Chunks.push_back(std::move(chunk));
    }
    m_Work.Signal();
}

void WebContainerLoader::Feed(const void* data, size_t length, bool complete) {
    const uint8_t* bytes = static_cast<const uint8_t*>(data);
    while (length && !m_Stopped) {
        if (!m_Filling.buffer) {
            m_Room.WaitForSignal();
            if (m_Stopped) break;
            m_Filling = {AcquireChunkBuffer()};
        }
        size_t count = std::min(length, kChunkSize - m_Filling.fill);
        memcpy(m_Filling.buffer.get() + m_Filling.fill, bytes, count);
        bytes += count, length -= count, m_Filling.fill += count;
        if (m_Filling.fill == kChunkSize) Push(std::move(m_Filling));
    }
    if (!complete) return;
    if (m_Filling.buffer) Push(std::move(m_Filling));
    m_Work.Signal(); // a signal without a chunk means the end
}

void WebContainerLoader::Update() {
    if (m_Failed || !m_StreamReady) return;
    int count = int(m_Header.levels.size()), available = m_LevelsAvailable;
    bool finished = m_Finished;
    while (available < count && (finished || m_Stream->GetProcessedSize() >= m_Header.levels[available].end))
        ++available;
    if (available == m_LevelsAvailable) return;
    // Cached files can be used only once their folder is in place.
    if (!finished && !(m_Stream->IsInMemory() && m_Stream->ReadDirectoryFromFirstBlock())) return;
    m_LevelsAvailable = available;
    m_Ready = available >= int(m_Header.levelsToDownload);
}

void WebContainerLoader::WaitAndUpdate() {
    m_Worker.WaitForExit(false);
    Update();
}

const std::string& WebContainerLoader::GetError() const {
    static const std::string kNone;
    return m_Failed ? m_Error : kNone;
}

// ---- the worker thread

WebContainerLoader::Chunk WebContainerLoader::Pop() {
    AutoLock lock(m_ChunksLock);
    if (m_Chunks.empty()) return {};
    Chunk chunk = std::move(m_Chunks.front());
    m_Chunks.erase(m_Chunks.begin());
    return chunk;
}

void WebContainerLoader::ProcessChunks() {
    while (!m_Failed) {
        m_Work.WaitForSignal();
        if (m_AbortRequested) return;
        Chunk chunk = Pop();
        if (!chunk.buffer) return End();
        Process({chunk.buffer.get(), chunk.fill});
        chunk.buffer.reset();
        m_Room.Signal();
    }
}

void WebContainerLoader::Work() {
    try {
        ProcessChunks();
    } catch (const std::bad_alloc&) { Fail("Out of memory for the downloaded web file."); }
    if (m_Stream && !m_Finished) m_Stream->Abort();
    m_Stopped = true;
    m_Room.Signal(); // the feeding thread may be waiting
}

void WebContainerLoader::Process(std::span<const uint8_t> data) {
    if (!m_HeaderParsed) {
        ParseHeader(data);
        if (m_Failed) return;
        data = data.subspan(m_Header.headerSize);
    }
    if (!m_Stream) return BeginStream(data);
    m_Stream->Write(data.data(), data.size());
    TakeStreamError();
}

void WebContainerLoader::ParseHeader(std::span<const uint8_t> data) {
    if (ParseWebContainerHeader(m_Header, data.data(), data.data() + data.size()) != kWebContainerParsed)
        return Fail("Invalid Ulmar Web File (Can't parse header).");
    if (!m_Header.compressed && m_Header.completeFileSize < m_Header.headerSize)
        return Fail("Invalid Ulmar Web File (Its size is smaller than its header).");
    m_HeaderParsed = true;
}

static std::unique_ptr<FileStream> CreateStream(const WebContainerHeader& header, const WebContainerLoader& loader) {
    const uint64_t plainSize = uint64_t(header.completeFileSize) - header.headerSize;
    if (loader.IsCached() && header.compressed)
        return std::make_unique<CompressedFileStreamDiskCache>(loader.GetURL(), loader.GetVersion());
    if (loader.IsCached())
        return std::make_unique<UncompressedFileStreamDiskCache>(loader.GetURL(), loader.GetVersion(), plainSize);
    if (header.compressed) return std::make_unique<CompressedFileStream>();
    return std::make_unique<UncompressedFileStream>(plainSize);
}

void WebContainerLoader::CreateStreamAndWrite(std::span<const uint8_t> data) {
    m_Stream = CreateStream(m_Header, *this);
    m_Stream->SetExpectedCRC(m_ExpectedCRC);
    m_Stream->Write(data.data(), data.size());
}

void WebContainerLoader::BeginStream(std::span<const uint8_t> data) {
    CreateStreamAndWrite(data);
    if (m_Cached && !m_Stream->GetError().empty()) { // the cache can't take it, so it goes to memory
        m_Stream->Abort();
        m_Cached = false;
        CreateStreamAndWrite(data);
    }
    TakeStreamError();
    m_StreamReady = !m_Failed; // from now on m_Stream doesn't change
}

void WebContainerLoader::End() {
    if (!m_Stream) return Fail("Invalid Ulmar Web File (Can't parse header).");
    if (m_Stream->GetProcessedSize() != m_Stream->GetTotalSize()) return Fail("Bad file length.");
    m_Stream->Finish();
    TakeStreamError();
    m_Finished = !m_Failed;
}

void WebContainerLoader::TakeStreamError() {
    if (!m_Stream->GetError().empty()) Fail(m_Stream->GetError());
}

void WebContainerLoader::Fail(const std::string& error) {
    m_Error = error;
    m_Failed = true;
}

void UpdateAllLoaders() {
    AutoLock lock(s_LoadersLock);
    s_Loaders.ForEach([](WebContainerLoader& loader) { loader.Update(); });
}

void AbortAllLoaders() {
    std::vector<WebContainerLoader*> loaders;
    {
        AutoLock lock(s_LoadersLock);
        s_Loaders.ForEach([&](WebContainerLoader& loader) {
            ++loader.m_References;
            loader.m_Registered.Leave();
            loader.RequestAbort();
            loaders.push_back(&loader);
        });
    }
    // Wait without the lock, which a worker may need to end.
    for (WebContainerLoader* loader : loaders) {
        loader->m_Worker.WaitForExit(false);
        loader->Release();
    }
    FreeSpareChunkBuffers();
    FreeSharedLzmaDictionary();
}
