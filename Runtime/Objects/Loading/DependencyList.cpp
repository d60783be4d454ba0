#include "Runtime/Objects/Loading/DependencyList.h"
#include <cassert>

void DependencyNode::Unlink() {
    if (m_List) m_List->Remove(m_Index);
}

void DependencyList::LinkBothWays(DependencyList& a, DependencyList& b) {
    assert(&a != &b);
    a.m_Links.push_back({&b, nullptr, int(b.m_Links.size())});
    b.m_Links.push_back({&a, nullptr, int(a.m_Links.size()) - 1});
}

void DependencyList::LinkOneWay(DependencyNode& node) {
    node.Unlink();
    node.m_List = this, node.m_Index = int(m_Links.size());
    m_Links.push_back({nullptr, &node, -1});
}

void DependencyList::Remove(int index) {
    Link link = m_Links[index];
    CloseGap(index);
    if (link.node)
        link.node->m_List = nullptr, link.node->m_Index = -1;
    else
        link.peer->CloseGap(link.index);
}

/// Fills the gap with the last link, and updates the index that the other end of that link holds.
void DependencyList::CloseGap(int index) {
    Link last = m_Links.back();
    m_Links.pop_back();
    if (index == int(m_Links.size())) return;
    m_Links[index] = last;
    if (last.node)
        last.node->m_Index = index;
    else
        last.peer->m_Links[last.index].index = index;
}

void DependencyList::Clear() {
    while (!m_Links.empty()) Remove(int(m_Links.size()) - 1);
    m_Links.shrink_to_fit();
}

void DependencyList::SendMessageToAll(const MessageCall& call) {
    for (size_t i = m_Links.size(); i--;) {
        if (i >= m_Links.size()) continue; // a receiver unlinked others
        const Link& link = m_Links[i];
        SendMessageToObject(link.node ? *link.node->m_Owner : *link.peer->m_Owner, call);
    }
}
