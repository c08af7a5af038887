// A list whose elements stand in up to K orderings at once, each with a cursor and, when it is sorted, an index.
// Functions that compare answer Before, Equal or After. An ordering of Current means the one in use.
//
//     CMultiList<Item> items;
//     items.InsertSorted(item, [](const Item& a, const Item& b) { return OrderOf(a.Name, b.Name); });
//     if (items.Find([&](const Item& item) { return OrderOf(name, item.Name); }, true)) Show(*items.Item());
//
// It isn't locked: that is up to its owner.
#pragma once

#include "core/PlaceIndex.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <iterator>
#include <list>
#include <unordered_map>
#include <utility>
#include <vector>

enum Order : int { Before = -1, Equal = 1, After = 2 };

template<class A, class B> Order OrderOf(const A& a, const B& b) { return a < b ? Before : a == b ? Equal : After; }

template<class T, int K = 1> class CMultiList {
    struct Node {
        T Value;
        Node* Prev[K] = {};
        Node* Next[K] = {};
        bool Linked[K] = {};
        typename std::list<Node>::iterator Self = {};
    };

public:
    enum { Current = 0xFFFF };
    enum Direction { Unsorted = 0, Descending = 1, Ascending = 2 };

    CMultiList() = default;
    CMultiList(const CMultiList& other) { *this = other; }
    CMultiList(CMultiList&& other) noexcept { *this = std::move(other); }
    CMultiList& operator=(const CMultiList& other);
    CMultiList& operator=(CMultiList&& other) noexcept;
    void Clear() { *this = CMultiList(); }

    // Behind the cursor, which moves there. Orderings above 0 take the element that was added last; it is then given
    // only for its type.
    bool Add(T item, int ordering = Current);

    // Behind its equals. False: the ordering isn't sorted upwards, or an equal one exists and must not; the cursor
    // then stands on that.
    template<class C> bool InsertSorted(T item, C compare, bool unique = false, int ordering = Current);
    template<class C> void SortBy(C compare, int to, int from, int direction = Ascending);

    // place tells where the sought element lies, seen from the given one. The cursor moves to the first match.
    template<class P> bool Find(P place, bool restart, int ordering = Current);
    template<class P> bool FindNext(P place, int ordering = Current);

    // The element under the cursor leaves the ordering, or all of them. One that is in none is gone.
    bool Remove(int ordering = Current, bool all = true);
    template<class P> uint32_t RemoveIf(P matches, int ordering = Current, bool all = true);

    T* Item(int ordering = Current); // under the cursor; null: there is none
    T* At(uint32_t place);           // moves the cursor there; null: beyond the end
    bool MoveFirst(int ordering = Current);
    bool MoveLast(int ordering = Current);
    bool MoveNext(int ordering = Current);
    uint32_t Skip(uint32_t steps, int ordering = Current); // how many were made
    bool AtFirst(int ordering = Current) const;            // no step back is possible; also in an empty ordering
    uint32_t Position(int ordering = Current) const { return ChainOf(ordering).Position; }
    uint32_t Count(int ordering = Current) const { return ChainOf(ordering).Count; }

    void UseOrdering(int ordering) { InUse = ordering; }

    // Walks an ordering without moving its cursor.
    template<class Element> class Walk {
    public:
        Walk(Node* at, int ordering) : Place(at), Ordering(ordering) {}
        Element& operator*() const { return Place->Value; }
        Walk& operator++() {
            Place = Place->Next[Ordering];
            return *this;
        }
        bool operator==(const Walk& other) const { return Place == other.Place; }

    private:
        Node* Place;
        int Ordering;
    };
    auto begin() { return Walk<T>(ChainOf(Current).Head, InUse); }
    auto end() { return Walk<T>(nullptr, InUse); }
    auto begin() const { return Walk<const T>(ChainOf(Current).Head, InUse); }
    auto end() const { return Walk<const T>(nullptr, InUse); }

private:
    struct Chain {
        Node *Head = nullptr, *Tail = nullptr, *Cursor = nullptr;
        uint32_t Count = 0, Position = 0;
        int Sorted = Unsorted;
        PlaceIndex<Node*> Index; // as long as the ordering, or empty
    };

    int Resolve(int ordering) const { return K == 1 ? 0 : ordering == Current ? InUse : ordering; }
    Chain& ChainOf(int ordering) { return Chains[Resolve(ordering)]; }
    const Chain& ChainOf(int ordering) const { return Chains[Resolve(ordering)]; }

    Node* NodeFor(T item, int ordering);
    void Free(Node* node);
    static void Link(Node* node, Chain& chain, int ordering, Node* behind);
    static void Unlink(Node* node, Chain& chain, int ordering);
    static void BuildIndex(Chain& chain, int ordering);
    static void SetCursor(Chain& chain, size_t place);

    std::list<Node> Nodes;
    Chain Chains[K];
    Node* LastAdded = nullptr;
    int InUse = 0;
};

template<class T, int K> CMultiList<T, K>& CMultiList<T, K>::operator=(const CMultiList& other) {
    if (this == &other) return *this;
    CMultiList copy;
    std::unordered_map<const Node*, Node*> copies{{nullptr, nullptr}};
    for (const Node& node : other.Nodes) {
        copy.Nodes.push_back(node);
        copy.Nodes.back().Self = std::prev(copy.Nodes.end());
        copies[&node] = &copy.Nodes.back();
    }
    for (Node& node : copy.Nodes) {
        for (int i = 0; i < K; i++) {
            node.Prev[i] = copies[node.Prev[i]];
            node.Next[i] = copies[node.Next[i]];
        }
    }
    for (int i = 0; i < K; i++) {
        copy.Chains[i] = other.Chains[i];
        Chain& chain = copy.Chains[i];
        for (Node** end : {&chain.Head, &chain.Tail, &chain.Cursor}) *end = copies[*end];
        for (size_t at = 0; at < chain.Index.Size(); at++) chain.Index[at] = copies[chain.Index[at]];
    }
    copy.LastAdded = copies[other.LastAdded];
    copy.InUse = other.InUse;
    return *this = std::move(copy);
}

template<class T, int K> CMultiList<T, K>& CMultiList<T, K>::operator=(CMultiList&& other) noexcept {
    std::swap(Nodes, other.Nodes);
    std::swap(Chains, other.Chains);
    std::swap(LastAdded, other.LastAdded);
    std::swap(InUse, other.InUse);
    return *this;
}

template<class T, int K> bool CMultiList<T, K>::Add(T item, int ordering) {
    const int i = Resolve(ordering);
    Node* node = NodeFor(std::move(item), i);
    if (!node) return false;
    Chain& chain = Chains[i];
    Link(node, chain, i, chain.Cursor);
    chain.Position += chain.Count > 0;
    chain.Cursor = node;
    chain.Count++;
    chain.Index.Clear();
    chain.Sorted = Unsorted;
    return true;
}

template<class T, int K>
template<class C>
bool CMultiList<T, K>::InsertSorted(T item, C compare, bool unique, int ordering) {
    const int i = Resolve(ordering);
    Chain& chain = Chains[i];
    if (chain.Count > 0 && chain.Sorted != Ascending) return false;
    const T& sought = i == 0 || !LastAdded ? item : LastAdded->Value;

    // Most lists are filled in order: look at the end first.
    size_t place = chain.Count;
    if (chain.Count > 0 && compare(sought, chain.Tail->Value) != After)
        place = chain.Index.FirstNot([&](const Node* node) { return compare(sought, node->Value) != Before; });
    Node* const behind = place > 0 ? chain.Index[place - 1] : nullptr;
    if (unique && behind && compare(sought, behind->Value) == Equal) {
        SetCursor(chain, place - 1);
        return false;
    }
    Node* node = NodeFor(std::move(item), i);
    if (!node) return false;
    Link(node, chain, i, behind);
    chain.Index.Insert(place, node);
    chain.Count++;
    chain.Sorted = Ascending;
    SetCursor(chain, place);
    return true;
}

template<class T, int K> template<class C> void CMultiList<T, K>::SortBy(C compare, int to, int from, int direction) {
    Chain& source = ChainOf(from);
    if (source.Count == 0) return;
    std::vector<Node*> sorted;
    for (Node* node = source.Head; node; node = node->Next[Resolve(from)]) sorted.push_back(node);
    const int wanted = direction == Ascending ? Before : After;
    std::stable_sort(sorted.begin(), sorted.end(),
                     [&](const Node* a, const Node* b) { return compare(a->Value, b->Value) == wanted; });

    const int i = Resolve(to);
    Chain& chain = Chains[i];
    while (chain.Head) {
        chain.Head->Linked[i] = false;
        chain.Head = chain.Head->Next[i];
    }
    chain = Chain();
    for (Node* node : sorted) Link(node, chain, i, chain.Tail);
    chain.Count = static_cast<uint32_t>(sorted.size());
    BuildIndex(chain, i);
    chain.Sorted = direction == Ascending ? Ascending : Descending;
    SetCursor(chain, 0);
}

template<class T, int K> template<class P> bool CMultiList<T, K>::Find(P place, bool restart, int ordering) {
    Chain& chain = ChainOf(ordering);
    if (restart) MoveFirst(ordering);
    if (!chain.Cursor) return false;
    if (place(std::as_const(chain.Cursor->Value)) == Equal) return true;
    if (chain.Sorted == Unsorted) return FindNext(place, ordering);

    const int toTheRight = chain.Sorted == Ascending ? After : Before;
    const auto isBeforeIt = [&](const Node* node) { return place(std::as_const(node->Value)) == toTheRight; };
    const size_t found = chain.Index.FirstNot(isBeforeIt, chain.Position);
    if (found == chain.Count || place(std::as_const(chain.Index[found]->Value)) != Equal) return false;
    SetCursor(chain, found);
    return true;
}

template<class T, int K> template<class P> bool CMultiList<T, K>::FindNext(P place, int ordering) {
    const int i = Resolve(ordering);
    Chain& chain = Chains[i];
    if (!chain.Cursor) return false;
    uint32_t position = chain.Position + 1;
    for (Node* node = chain.Cursor->Next[i]; node; node = node->Next[i], position++) {
        if (place(std::as_const(node->Value)) != Equal) continue;
        chain.Cursor = node;
        chain.Position = position;
        return true;
    }
    return false;
}

template<class T, int K> bool CMultiList<T, K>::Remove(int ordering, bool all) {
    const int of = Resolve(ordering);
    Node* node = Chains[of].Cursor;
    if (!node) return false;
    for (int i = 0; i < K; i++) {
        if ((i == of || all) && node->Linked[i]) Unlink(node, Chains[i], i);
    }
    if (node == LastAdded) LastAdded = nullptr;
    if (std::ranges::none_of(node->Linked, std::identity())) Free(node);
    return true;
}

template<class T, int K> template<class P> uint32_t CMultiList<T, K>::RemoveIf(P matches, int ordering, bool all) {
    Chain& chain = ChainOf(ordering);
    uint32_t removed = 0;
    for (bool more = MoveFirst(ordering); more && chain.Cursor;) {
        const bool isLast = chain.Cursor == chain.Tail;
        if (matches(std::as_const(chain.Cursor->Value))) {
            Remove(ordering, all);
            removed++;
            more = !isLast;
        } else {
            more = MoveNext(ordering);
        }
    }
    MoveFirst(ordering);
    return removed;
}

template<class T, int K> T* CMultiList<T, K>::Item(int ordering) {
    Node* node = ChainOf(ordering).Cursor;
    return node ? &node->Value : nullptr;
}

template<class T, int K> T* CMultiList<T, K>::At(uint32_t place) {
    Chain& chain = ChainOf(Current);
    if (place >= chain.Count) return nullptr;
    BuildIndex(chain, InUse);
    SetCursor(chain, place);
    return &chain.Cursor->Value;
}

template<class T, int K> bool CMultiList<T, K>::MoveFirst(int ordering) {
    Chain& chain = ChainOf(ordering);
    chain.Cursor = chain.Head;
    chain.Position = 0;
    return chain.Head != nullptr;
}

template<class T, int K> bool CMultiList<T, K>::MoveLast(int ordering) {
    Chain& chain = ChainOf(ordering);
    chain.Cursor = chain.Tail;
    if (chain.Tail) chain.Position = chain.Count - 1;
    return chain.Tail != nullptr;
}

template<class T, int K> bool CMultiList<T, K>::MoveNext(int ordering) { return Skip(1, ordering) == 1; }

template<class T, int K> uint32_t CMultiList<T, K>::Skip(uint32_t steps, int ordering) {
    const int i = Resolve(ordering);
    Chain& chain = Chains[i];
    uint32_t made = 0;
    while (made < steps && chain.Cursor && chain.Cursor->Next[i]) {
        chain.Cursor = chain.Cursor->Next[i];
        made++;
    }
    chain.Position += made;
    return made;
}

template<class T, int K> bool CMultiList<T, K>::AtFirst(int ordering) const {
    const Chain& chain = ChainOf(ordering);
    return chain.Cursor == chain.Head;
}

template<class T, int K> auto CMultiList<T, K>::NodeFor(T item, [[maybe_unused]] int ordering) -> Node* {
    if constexpr (K > 1) {
        if (ordering > 0) return LastAdded && !LastAdded->Linked[ordering] ? LastAdded : nullptr;
    }
    Nodes.push_back({std::move(item)});
    LastAdded = &Nodes.back();
    LastAdded->Self = std::prev(Nodes.end());
    return LastAdded;
}

template<class T, int K> void CMultiList<T, K>::Free(Node* node) { Nodes.erase(node->Self); }

template<class T, int K> void CMultiList<T, K>::Link(Node* node, Chain& chain, int ordering, Node* behind) {
    Node* next = behind ? behind->Next[ordering] : chain.Head;
    node->Prev[ordering] = behind;
    node->Next[ordering] = next;
    node->Linked[ordering] = true;
    (behind ? behind->Next[ordering] : chain.Head) = node;
    (next ? next->Prev[ordering] : chain.Tail) = node;
}

// A cursor on the node goes to the next one, or to the new end.
template<class T, int K> void CMultiList<T, K>::Unlink(Node* node, Chain& chain, int ordering) {
    Node *prev = node->Prev[ordering], *next = node->Next[ordering];
    if (chain.Sorted == Unsorted) {
        chain.Index.Clear();
    } else {
        size_t place = chain.Cursor == node ? chain.Position : 0;
        while (chain.Index[place] != node) place++;
        chain.Index.Erase(place);
    }
    if (chain.Cursor == node) {
        chain.Cursor = next ? next : prev;
        if (!next && prev) chain.Position--;
    } else {
        for (const Node* later = next; later; later = later->Next[ordering]) chain.Position -= later == chain.Cursor;
    }
    (prev ? prev->Next[ordering] : chain.Head) = next;
    (next ? next->Prev[ordering] : chain.Tail) = prev;
    node->Prev[ordering] = node->Next[ordering] = nullptr;
    node->Linked[ordering] = false;
    chain.Count--;
    if (chain.Count == 0) chain.Sorted = Unsorted;
}

template<class T, int K> void CMultiList<T, K>::BuildIndex(Chain& chain, int ordering) {
    if (chain.Index.Size() == chain.Count) return;
    chain.Index.Clear();
    for (Node* node = chain.Head; node; node = node->Next[ordering]) chain.Index.Insert(chain.Index.Size(), node);
}

template<class T, int K> void CMultiList<T, K>::SetCursor(Chain& chain, size_t place) {
    chain.Cursor = chain.Index[place];
    chain.Position = static_cast<uint32_t>(place);
}
