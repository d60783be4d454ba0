#include "Runtime/Transfer/TypeTree.h"
#include "Runtime/Transfer/TransferBase.h"
#include <algorithm>

TypeTree::TypeTree(const TypeTree& other) : father(other.father), byteOffset(other.byteOffset), data(other.data) {
    *this = other;
}

TypeTree& TypeTree::operator=(const TypeTree& other) {
    if (this == &other) return *this;
    type = other.type, name = other.name;
    byteSize = other.byteSize, index = other.index, isArray = other.isArray;
    version = other.version, metaFlags = other.metaFlags;
    children.resize(std::min(children.size(), other.children.size()));
    for (size_t i = 0; i < other.children.size(); ++i) {
        if (i < children.size())
            *children[i] = *other.children[i];
        else
            children.push_back(std::make_unique<TypeTree>(*other.children[i]));
        children[i]->father = this;
    }
    return *this;
}

TypeTree* TypeTree::FindNodeByPath(std::string_view path) {
    TypeTree* node = this;
    for (size_t end = 0; node && end != path.npos; path.remove_prefix(std::min(path.size(), end + 1))) {
        end = path.find('.');
        auto found = std::find_if(node->children.begin(), node->children.end(),
                                  [&](auto& child) { return child->name == path.substr(0, end); });
        node = found == node->children.end() ? nullptr : found->get();
    }
    return node;
}

bool TypeTree::IsEqual(const TypeTree& a, const TypeTree& b) {
    return a.byteSize == b.byteSize && a.name == b.name && a.type == b.type && a.version == b.version &&
           !((a.metaFlags ^ b.metaFlags) & kIsAligned) &&
           std::equal(a.children.begin(), a.children.end(), b.children.begin(), b.children.end(),
                      [](auto& x, auto& y) { return IsEqual(*x, *y); });
}
