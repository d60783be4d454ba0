#include "Runtime/Objects/SharedNameString.h"
#include "Runtime/Core/Memory.h"
#include <atomic>
#include <cstring>
#include <mutex>

struct SharedNameString::Text {
    Text* nextInBucket;
    uint32_t hash, length;
    std::atomic<int> users;
    char* GetText() { return reinterpret_cast<char*>(this + 1); }
    std::string_view View() { return {GetText(), length}; }
};

/// The texts in use, as a hash table with chaining. The last user of a text removes it under the lock, so that no
/// thread finds a text that is being freed.
struct SharedNames {
    using Text = SharedNameString::Text;
    std::mutex mutex;
    Vector<Text*, MemLabel::String> buckets;
    size_t count = 0;

    Text** Find(std::string_view text, uint32_t hash) {
        Text** place = &buckets[hash & (buckets.size() - 1)];
        while (*place && ((*place)->hash != hash || (*place)->View() != text)) place = &(*place)->nextInBucket;
        return place;
    }

    Text* Use(std::string_view text) {
        const uint32_t hash = uint32_t(std::hash<std::string_view>()(text));
        std::lock_guard lock(mutex);
        if (count >= buckets.size()) Grow();
        Text** place = Find(text, hash);
        if (*place) {
            (*place)->users.fetch_add(1, std::memory_order_relaxed);
            return *place;
        }
        void* memory = LabeledMalloc(sizeof(Text) + text.size() + 1, alignof(Text), MemLabel::String);
        *place = ::new (memory) Text{nullptr, hash, uint32_t(text.size()), 1};
        memcpy((*place)->GetText(), text.data(), text.size());
        (*place)->GetText()[text.size()] = 0;
        ++count;
        return *place;
    }

    void Leave(Text* text) {
        for (int users = text->users; users > 1;)
            if (text->users.compare_exchange_weak(users, users - 1)) return;
        std::lock_guard lock(mutex);
        if (--text->users) return; // another thread found it in the meantime
        *Find(text->View(), text->hash) = text->nextInBucket;
        LabeledFree(text, MemLabel::String);
        if (--count == 0) buckets = Vector<Text*, MemLabel::String>(); // = {} would keep the memory
    }

    void Grow() {
        Vector<Text*, MemLabel::String> old(std::max<size_t>(64, buckets.size() * 2));
        old.swap(buckets);
        for (Text* text : old)
            while (text) {
                Text*& first = buckets[text->hash & (buckets.size() - 1)];
                Text* next = text->nextInBucket;
                text->nextInBucket = first;
                first = text;
                text = next;
            }
    }
};
static SharedNames& GetNames() {
    static SharedNames& names = *new SharedNames; // never destroyed: other statics may hold names
    return names;
}

void SharedNameString::SetEmpty() {
    if (m_Text) GetNames().Leave(m_Text);
    m_Text = nullptr;
}

void SharedNameString::AssignShared(const SharedNameString& other) {
    Text* text = other.m_Text;
    if (text) text->users.fetch_add(1, std::memory_order_relaxed);
    SetEmpty();
    m_Text = text;
}

void SharedNameString::AssignText(std::string_view text) {
    if (text == View()) return;
    Text* named = text.empty() ? nullptr : GetNames().Use(text); // before SetEmpty: it may be a part of the old text
    SetEmpty();
    m_Text = named;
}

const char* SharedNameString::c_str() const { return m_Text ? m_Text->GetText() : ""; }
std::string_view SharedNameString::View() const { return m_Text ? m_Text->View() : std::string_view(); }
