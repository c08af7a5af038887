// The last number of each till's documents, in "DocumentProg.csv" and on its way to the other tills.
#pragma once

#include "core/Stringx.h"
#include "fiscal/store/DocumentLines.h"

#include <map>

class DocumentProgressives {
public:
    struct Key {
        uint8_t Terminal;
        uint16_t Document;
        auto operator<=>(const Key&) const = default;
    };
    struct Raised {
        Key Document;
        uint32_t Old, New;
    };

    // It holds nothing that the documents don't tell, so it is not flushed.
    bool Read(const Path&); // false: damaged, and the list is empty
    bool Write(const Path&) const;

    uint32_t Get(Key) const; // 0: none yet
    void Set(Key, uint32_t progressive);
    void Take(const DocumentLines&);                                         // when it is one that counts here
    std::vector<Raised> FindRaised(const DocumentProgressives& other) const; // where the other one has got further
    bool Merge(const DocumentProgressives& other);                           // true: it has changed

    Buffer Serialise() const;
    bool Deserialise(Bytes); // false: not such a list

private:
    void Raise(Key, uint32_t number);

    std::map<Key, uint32_t> Numbers;
};
