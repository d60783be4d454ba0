#pragma once
#include "Runtime/Core/MetaFlags.h"
#include <string>
#include <string_view>

/// An interned name: equal names share one reference-counted text, on all threads. It is as small as a pointer, and
/// comparing is as cheap.
class SharedNameString {
public:
    SharedNameString() = default;
    explicit SharedNameString(std::string_view text) { AssignText(text); }
    SharedNameString(const SharedNameString& other) { AssignShared(other); }
    SharedNameString(SharedNameString&& other) noexcept : m_Text(other.m_Text) { other.m_Text = nullptr; }
    SharedNameString& operator=(const SharedNameString& other) {
        AssignShared(other);
        return *this;
    }
    ~SharedNameString() { SetEmpty(); }

    void SetEmpty();
    void AssignShared(const SharedNameString& other);
    void AssignText(std::string_view text);

    const char* c_str() const;
    std::string_view View() const;
    bool IsEmpty() const { return !m_Text; }
    bool operator==(const SharedNameString& other) const { return m_Text == other.m_Text; }

private:
    friend struct SharedNames;
    struct Text;
    Text* m_Text = nullptr;
};

// Stored as any string.
template <class V> struct StoredForm;
template <> struct StoredForm<SharedNameString> {
    static constexpr const char* kTypeName = "string";
    template <class Kind> static void Transfer(SharedNameString& value, Kind& kind) {
        std::string text(value.View());
        kind.TransferArray(text, kHiddenField);
        kind.Align();
        if (kind.IsReading()) value.AssignText(text);
    }
};
