#include "Runtime/Web/WWW.h"
#include "Platform/Web/URLConnection.h"
#include "Runtime/Core/Time.h"
#include "Runtime/Objects/Messages/DelayedCallManager.h"
#include "Runtime/Serialize/File/SerializedFileFormat.h"
#include "Runtime/Web/CachedWWW.h"
#include "Runtime/Web/iPhoneWWW.h"
#include "Runtime/WebContainer/WebContainerLoader.h"

CountedRef<WWW> WWW::Create(const char* url, std::span<const uint8_t> body, const WWWHeaders& headers, Caching caching,
                            uint32_t crc) {
    if (caching.cached)
        if (CountedRef<WWW> found = CachedWWW::Find(url, caching.version)) return found;
    WWWHeaders allHeaders = headers;
    if (std::string_view(url).starts_with("http")) allHeaders["X-Ulmar-Version"] = SerializedFileFormat::kEngineVersion;
    return CountedRef<WWW>::Adopt(new iPhoneWWW(url, body, allHeaders, caching, crc));
}

WWW::~WWW() {
    if (WebContainerLoader* stream = m_WebStream) stream->Release();
}

void WWW::Release() {
    if (--m_References == 0) delete this;
}

bool WWW::IsDone() const {
    const WebContainerLoader* stream = m_WebStream;
    return stream ? stream->IsDone() : IsRequestDone();
}

const char* WWW::GetError() {
    const WebContainerLoader* stream = m_WebStream;
    if (m_Error.empty() && stream && stream->HasError()) m_Error = stream->GetError() + " URL: " + GetUrl();
    return m_Error.empty() ? nullptr : m_Error.c_str();
}

// ---- waiting

namespace {
/// Checks the request once a frame. It queues itself again each time, since a repeating call would stop with the game's
/// time.
struct Waiter {
    CountedRef<WWW> request;
    std::function<void()> function;
    std::function<bool()> isWanted;
    int queuedCalls = 0;

    void Queue(Object& object) {
        ++queuedCalls;
        GetDelayedCallManager().QueueDelayedCall(Check, object, this, Cleanup, kRunInUpdate | kWaitForNextFrame, 0);
    }
    static void Check(Object* object, void* userData) {
        Waiter& waiter = *static_cast<Waiter*>(userData);
        if (waiter.isWanted && !waiter.isWanted()) {
            if (waiter.request->IsAnswered()) return;
            waiter.request->GiveWay();
        }
        if (waiter.request->IsDone())
            waiter.function();
        else if (!waiter.request->IsAbandoned())
            waiter.Queue(*object);
    }
    static void Cleanup(void* userData) {
        auto* waiter = static_cast<Waiter*>(userData);
        if (--waiter->queuedCalls == 0) delete waiter;
    }
};
} // namespace

void WWW::CallWhenDone(Object& object, std::function<void()> function, std::function<bool()> isWanted) {
    Retain();
    (new Waiter{CountedRef<WWW>::Adopt(this), std::move(function), std::move(isWanted)})->Queue(object);
}

void WWW::WaitUntilDone() {
    constexpr double kPause = 0.001; // seconds
    for (Web::PollConnections(); !IsDownloadDone() && !IsAbandoned(); Web::PollConnections()) SleepSeconds(kPause);
    WaitForWebStream();
}

// ---- containers

void WWW::WaitForWebStream() {
    if (m_WebStream && IsDownloadDone()) GetWebStream()->WaitAndUpdate();
}

bool WWW::IsCached() const { return m_WebStream ? !GetWebStream()->GetURL().empty() : m_Caching.cached; }

void WWW::SetThreadPriority(int priority) {
    m_ThreadPriority = priority;
    if (m_WebStream) GetWebStream()->SetPriority(priority);
}

// Only the main thread appends to the data, so it reads it without the lock, for which sounds would have to wait.

void WWW::ExamineFirstBytes() {
    WebContainerHeader header;
    const WebContainerParseResult result = ParseWebContainerHeader(header, GetData(), GetData() + GetSize());
    if (result == kWebContainerIncomplete) return;
    m_StreamExamined = true;
    if (result == kNotAWebContainer) return;

    auto* stream = m_Caching.cached ? new WebContainerLoader(GetUrl(), m_Caching.version, m_CRC)
                                    : new WebContainerLoader({}, 0, m_CRC);
    stream->SetPriority(m_ThreadPriority);
    stream->Retain();
    m_WebStream = stream;
}

void WWW::FeedWebStream(bool isLast) {
    if (!m_StreamExamined && GetData()) ExamineFirstBytes();
    if (!m_WebStream) return;
    GetWebStream()->Feed(GetData() + m_BytesFed, GetSize() - m_BytesFed, isLast);
    m_BytesFed = GetSize();
}
