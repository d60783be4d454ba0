#pragma once
#include "ScriptCore/List.h"

namespace Script {

template <class T> class Description;
using Bytes = Array<uint8_t>;

/// A sequence of bytes with a position at which it is read and written. An operation that the stream lacks throws
/// NotSupportedException; one that the system refuses throws IOException.
class Stream : public ScriptObject {
public:
    static void Describe(Description<Stream>& type);

    virtual int Read(void* to, int count) = 0; ///< returns the number of bytes read: fewer than count at the end
    virtual void Write(const void* from, int count) = 0;
    virtual int64_t Length() const = 0;
    virtual void SetLength(int64_t length) = 0; ///< new bytes are 0
    virtual void Close() {}                     ///< frees system resources, as does the destructor

    int64_t Position() const { return m_Position; }
    void SetPosition(int64_t position); ///< may lie behind the end: writing there fills the gap with zeros
    Bytes ReadAll();                    ///< the whole stream, from its start

protected:
    int64_t m_Position = 0;
};

} // namespace Script
