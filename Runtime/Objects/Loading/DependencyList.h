#pragma once
#include "Runtime/Objects/Messages/Messages.h"

class DependencyList;

/// The user's end of a one-way link: it hears from the list that it sits in.
class DependencyNode {
public:
    explicit DependencyNode(Object* owner) : m_Owner(owner) {}
    ~DependencyNode() { Unlink(); }
    DependencyNode(const DependencyNode&) = delete;
    bool IsLinked() const { return m_List; }
    void Unlink();

private:
    friend class DependencyList;
    Object* m_Owner;
    DependencyList* m_List = nullptr;
    int m_Index = -1;
};

/// Who has to hear when its owner changes: an animation clip's controllers, a controller's animators. Lists that are
/// linked both ways tell each other.
class DependencyList {
public:
    explicit DependencyList(Object* owner) : m_Owner(owner) {}
    ~DependencyList() { Clear(); }
    DependencyList(const DependencyList&) = delete;

    static void LinkBothWays(DependencyList& a, DependencyList& b); // two different lists
    void LinkOneWay(DependencyNode& node);                          // which leaves the list it sat in
    void Reserve(size_t count) { m_Links.reserve(count); }
    void Clear();
    void SendMessageToAll(const MessageCall& call); // the last linked first; receivers may link and unlink

private:
    friend class DependencyNode;
    struct Link {
        DependencyList* peer; // null for a one-way link
        DependencyNode* node;
        int index; // in the peer
    };
    void Remove(int index);
    void CloseGap(int index);
    Object* m_Owner;
    Vector<Link> m_Links;
};
