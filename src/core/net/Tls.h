// TLS over bytes that somebody else carries: what comes in is opened, what goes out is sealed.
#pragma once

#include "core/Types.h"

#include <memory>
#include <string>

typedef struct ssl_st SSL;

class Tls {
public:
    explicit Tls(const std::string& host); // whom the peer's certificate must name
    ~Tls();

    bool Shake();                     // true: agreed; else carry what Sealed gives, and come again
    void Arrived(Bytes sealed) const; // from the peer
    bool Open(Buffer& plain) const;   // false: the peer has ended it, or sent nonsense
    bool Seal(Bytes plain) const;
    Buffer Sealed() const; // for the peer
    bool Failed() const { return Broken; }

private:
    SSL* Session;
    bool Broken = false;
};
