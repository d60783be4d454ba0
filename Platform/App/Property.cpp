/*
 * Converts between Property trees and the nodes of libplist, and reads and writes them as files.
 * Reading goes from the file's bytes through IsSafeToParse and the library's parser to FromNode,
 * which copies the tree; writing goes through ToNode and a binary list to ReplaceFile. Both
 * directions recurse once per level of nesting. The owners free what the library allocates, on
 * every way out.
 */
#include "Platform/App/Property.h"
#include "Platform/App/PropertyCheck.h"
#include "Platform/App/System/ReplaceFile.h"
#include <charconv>
#include <cstdlib>
#include <fstream>
#include <memory>
#include <plist/plist.h>
#include <sstream>

namespace App {
static const Property kNone;

// A failed lookup gives kNone, itself no dictionary, so lookups can be chained: list["a"]["b"] is
// none when "a" is missing.
const Property& Property::operator[](std::string_view key) const {
    if (const Dictionary* dictionary = As<Dictionary>())
        if (auto entry = dictionary->find(key); entry != dictionary->end()) return entry->second;
    return kNone;
}

int64_t Property::ToInt(int64_t otherwise) const {
    if (const bool* flag = As<bool>()) return *flag;
    if (const int64_t* number = As<int64_t>()) return *number;
    // Converting a double beyond the range of int64_t is undefined, hence the limit; NaN fails the
    // comparison too. 2.9 gives 2, and -2.9 gives -2.
    if (const double* number = As<double>()) return std::abs(*number) < 0x1p63 ? int64_t(*number) : otherwise;
    // from_chars writes to otherwise only if it succeeds, so "abc" leaves it as passed. It stops
    // at the first character that doesn't fit: "12px" gives 12.
    if (const std::string* text = As<std::string>())
        std::from_chars(text->data(), text->data() + text->size(), otherwise);
    return otherwise;
}

// Texts other than the four words go through ToInt: "2" is true, "0" is false, and "maybe" gives
// the value of otherwise.
bool Property::ToBool(bool otherwise) const {
    if (const std::string* text = As<std::string>())
        return *text == "YES" || *text == "true" || (*text != "NO" && *text != "false" && ToInt(otherwise));
    return ToInt(otherwise);
}

std::string Property::ToText() const {
    const std::string* text = As<std::string>();
    return text ? *text : "";
}

namespace {
struct FreeNode {
    void operator()(plist_t node) const { plist_free(node); }
};
using NodeOwner = std::unique_ptr<void, FreeNode>;
struct FreeMemory {
    void operator()(void* memory) const { free(memory); }
};
template <class T> using MemoryOwner = std::unique_ptr<T, FreeMemory>;

Property FromNode(plist_t node) {
    switch (plist_get_node_type(node)) {
    case PLIST_BOOLEAN: {
        uint8_t flag = 0;
        plist_get_bool_val(node, &flag);
        return {flag != 0};
    }
    case PLIST_UINT: {
        uint64_t number = 0;
        plist_get_uint_val(node, &number);
        // The cast keeps the bits: ToNode stores -1 as 2^64 - 1, which becomes -1 again here.
        return {int64_t(number)};
    }
    case PLIST_REAL: {
        double number = 0;
        plist_get_real_val(node, &number);
        return {number};
    }
    case PLIST_STRING: return {std::string(plist_get_string_ptr(node, nullptr))};
    case PLIST_DATA: {
        uint64_t size = 0;
        const char* bytes = plist_get_data_ptr(node, &size);
        return {Property::Data(bytes, bytes + size)};
    }
    case PLIST_ARRAY: {
        Property::Array array;
        for (uint32_t i = 0, count = plist_array_get_size(node); i < count; ++i)
            array.push_back(FromNode(plist_array_get_item(node, i)));
        return {std::move(array)};
    }
    case PLIST_DICT: {
        Property::Dictionary dictionary;
        plist_dict_iter iterator = nullptr;
        plist_dict_new_iter(node, &iterator);
        // The library allocates the iterator with malloc and leaves it to the caller to free.
        MemoryOwner<void> owner(iterator);
        for (;;) {
            char* key = nullptr;
            plist_t item = nullptr;
            plist_dict_next_item(node, iterator, &key, &item);
            // A null key marks the end, and is the only way out of the loop.
            if (!key) return {std::move(dictionary)};
            // The key is the caller's to free as well. Its temporary owner lasts until the end of
            // the statement, after the map has made its own copy.
            dictionary[MemoryOwner<char>(key).get()] = FromNode(item);
        }
    }
    // Kinds without a case, such as dates, become none, and would be written back as an empty
    // text.
    default: return {};
    }
}

// Visits a value and builds its node. Appending or setting an item hands it to its parent, so
// freeing the root frees the whole tree.
struct ToNode {
    plist_t operator()(std::monostate) const { return plist_new_string(""); } // property lists have no null
    plist_t operator()(bool flag) const { return plist_new_bool(flag); }
    plist_t operator()(int64_t number) const { return plist_new_uint(uint64_t(number)); }
    plist_t operator()(double number) const { return plist_new_real(number); }
    plist_t operator()(const std::string& text) const { return plist_new_string(text.c_str()); }
    plist_t operator()(const Property::Data& data) const {
        return plist_new_data(reinterpret_cast<const char*>(data.data()), data.size());
    }
    plist_t operator()(const Property::Array& array) const {
        plist_t node = plist_new_array();
        for (const Property& item : array) plist_array_append_item(node, std::visit(*this, item.value));
        return node;
    }
    plist_t operator()(const Property::Dictionary& dictionary) const {
        plist_t node = plist_new_dict();
        for (const auto& [key, item] : dictionary)
            plist_dict_set_item(node, key.c_str(), std::visit(*this, item.value));
        return node;
    }
};
} // namespace

Property ParseProperties(std::string_view bytes) {
    // The library takes a 32-bit size, to which a larger one would be cut down by the cast below.
    if (bytes.size() > UINT32_MAX || !IsSafeToParse(bytes)) return {};
    plist_t node = nullptr;
    plist_from_memory(bytes.data(), uint32_t(bytes.size()), &node);
    NodeOwner owner(node);
    // The node stays null when parsing fails. Otherwise FromNode copies everything before the
    // owner frees the tree.
    return node ? FromNode(node) : Property();
}

Property ReadProperties(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream bytes;
    bytes << file.rdbuf(); // unlike an iterator, it doesn't throw when reading fails
    return ParseProperties(bytes.view());
}

bool WriteProperties(const Property& properties, const std::string& path) {
    NodeOwner node(std::visit(ToNode(), properties.value));
    char* bytes = nullptr;
    uint32_t size = 0;
    plist_to_bin(node.get(), &bytes, &size);
    MemoryOwner<char> owner(bytes);
    // If the conversion gave no bytes, the file isn't touched.
    return bytes && ReplaceFile(path, {bytes, size});
}
} // namespace App
