#pragma once
#include "Runtime/Audio/AudioDownload.h"
#include "Runtime/Core/CountedRef.h"
#include "Runtime/Web/ShellConnection.h"
#include <atomic>
#include <functional>

class Object;
class WebContainerLoader;

/// A web request, which starts when it is created:
///     CountedRef<WWW> request = WWW::Create(url);
///     request->CallWhenDone(*this, [=] { Show(request->GetData(), request->GetSize()); });
/// A download that turns out to be a web container is unpacked as it arrives. Requests belong to the main thread; other
/// threads may call only what AudioDownload says.
class WWW : public AudioDownload {
public:
    struct Caching {
        bool cached; // puts a container's files into the download cache, and looks there first
        int32_t version;
    };
    /// Sends a POST if there is a body, otherwise a GET. A CRC other than 0 is checked against a container's content.
    static CountedRef<WWW> Create(const char* url, std::span<const uint8_t> body = {}, const WWWHeaders& headers = {},
                                  Caching caching = {}, uint32_t crc = 0);
    WWW(const WWW&) = delete;
    void Retain() final { ++m_References; }
    void AddRef() { Retain(); }
    void Release() final;

    // Progress
    bool IsDone() const final; // for a container: once it is unpacked
    virtual bool IsDownloadDone() const = 0;
    virtual bool IsRequestDone() const { return IsDownloadDone(); }
    virtual bool IsAbandoned() const { return false; } // cancelled before its end: it will never be done
    virtual bool IsAnswered() const { return true; }   // the server has got all that was sent
    virtual float GetUploadProgress() const = 0;
    virtual double GetTimeLeft() const = 0; // seconds
    virtual void Cancel() = 0;
    virtual void GiveWay() {} // nobody waits for the answer: requests that are awaited come first

    /// Calls the function once, in a later frame, unless the object is destroyed by then. Keeps the request until then,
    /// or until isWanted returns false. But it is never given up before the server answers: a score is to arrive even
    /// if its screen has closed.
    void CallWhenDone(Object& object, std::function<void()> function, std::function<bool()> isWanted = nullptr);
    /// Blocks, and meanwhile delivers the events of all requests.
    void WaitUntilDone();

    // The result
    const uint8_t* GetData() const { return GetPartialData(); }
    size_t GetSize() const { return GetPartialSize(); }
    virtual std::string GetResponseHeaders() const { return {}; }
    virtual const char* GetError(); // null without an error
    void SetError(std::string error) { m_Error = std::move(error); }

    enum RequestKind { kPlain = 1, kFromCache = 2 };
    enum AccessPolicy { kAccessAllowed = 1 };
    virtual RequestKind GetRequestKind() const = 0;
    virtual AccessPolicy GetAccessPolicy() const { return kAccessAllowed; }

    // Containers
    WebContainerLoader* GetWebStream() const { return m_WebStream; }
    void WaitForWebStream(); // if the download is done, waits until it is unpacked
    bool IsCached() const;
    void SetThreadPriority(int priority); // of the thread that unpacks a container

protected:
    WWW(Caching caching, uint32_t crc) : m_Caching(caching), m_CRC(crc) {}
    virtual ~WWW();
    void FeedWebStream(bool isLast);

private:
    void ExamineFirstBytes();

    const Caching m_Caching;
    const uint32_t m_CRC;
    std::atomic<WebContainerLoader*> m_WebStream = nullptr;
    bool m_StreamExamined = false;
    size_t m_BytesFed = 0;
    int m_ThreadPriority = 2; // normal

    std::string m_Error;
    std::atomic<int32_t> m_References = 1;
};
