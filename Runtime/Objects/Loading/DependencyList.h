#pragma once
#include "Runtime/Objects/Messages/Messages.h"

class DependencyList;

/// The receiving end of a one-way link: its owner gets the messages of the list that it is linked to.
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

/// Objects to tell when the owner of the list changes: an animation clip's controllers, a controller's animators. Lists
/// that are linked both ways tell each other.
class DependencyList {
public:
    explicit DependencyList(Object* owner) : m_Owner(owner) {}
    ~DependencyList() { Clear(); }
    DependencyList(const DependencyList&) = delete;

    static void LinkBothWays(DependencyList& a, DependencyList& b);
    void LinkOneWay(DependencyNode& node); // the node leaves its former list
    void Reserve(size_t count) { m_Links.reserve(count); }
    void Clear();
    void SendMessageToAll(const MessageCall& call); // newest link first; receivers may link and unlink

private:
    friend class DependencyNode;
    struct Link {
        DependencyList* peer; // null for a one-way link
        DependencyNode* node;
        int index; // of the opposite link in the peer's list
    };
    void Remove(int index);
    void CloseGap(int index);
    Object* m_Owner;
    Vector<Link> m_Links;
};
