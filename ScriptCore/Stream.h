#pragma once
#include "ScriptCore/List.h"

namespace Script {

template <class T> class Description;
using Bytes = Array<uint8_t>;

/// Bytes that are read and written one after the other, starting anywhere. What can't be read, written or made longer
/// throws NotSupportedException; what the system refuses throws IOException.
class Stream : public ScriptObject {
public:
    static void Describe(Description<Stream>& type);

    virtual int Read(void* to, int count) = 0; ///< how many there were: fewer than wanted at the end
    virtual void Write(const void* from, int count) = 0;
    virtual int64_t Length() const = 0;
    virtual void SetLength(int64_t length) = 0; ///< new bytes are 0
    virtual void Close() {}                     ///< what it holds of the system; its end does so too

    int64_t Position() const { return m_Position; }
    void SetPosition(int64_t position); ///< may lie behind the end: writing there fills the gap with 0
    Bytes ReadAll();                    ///< from the start

protected:
    int64_t m_Position = 0;
};

} // namespace Script
