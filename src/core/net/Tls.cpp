/*
 * Does the client side of TLS in memory, without touching a socket. Received bytes go in with
 * Arrived and come out plain from Open; plain bytes go in with Seal. What Shake, Open or Seal
 * produce for the peer waits until Sealed takes it, so the caller has to fetch and send it.
 */
#include "core/net/Tls.h"

#include <openssl/err.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

namespace {

SSL_CTX* Context() {
    static SSL_CTX* const context = [] {
        SSL_CTX* c = SSL_CTX_new(TLS_client_method());
        SSL_CTX_set_default_verify_paths(c);
        SSL_CTX_set_verify(c, SSL_VERIFY_PEER, nullptr);
        SSL_CTX_set_min_proto_version(c, TLS1_2_VERSION);
        return c;
    }();
    return context;
}

} // namespace

Tls::Tls(const std::string& host) : Session(SSL_new(Context())) {
    SSL_set_bio(Session, BIO_new(BIO_s_mem()), BIO_new(BIO_s_mem()));
    // Succeeds only if host is an IP address. Otherwise the certificate is checked for the name,
    // which is also sent as SNI; SNI may not carry an address.
    if (!X509_VERIFY_PARAM_set1_ip_asc(SSL_get0_param(Session), host.c_str())) {
        SSL_set1_host(Session, host.c_str());
        SSL_set_tlsext_host_name(Session, host.c_str());
    }
    SSL_set_connect_state(Session);
}

Tls::~Tls() { SSL_free(Session); }

bool Tls::Shake() {
    // SSL_get_error also looks at the thread's error queue, where an old entry would make
    // WANT_READ look like a failure.
    ERR_clear_error();
    const int result = SSL_do_handshake(Session);
    Broken = result != 1 && SSL_get_error(Session, result) != SSL_ERROR_WANT_READ;
    return result == 1;
}

void Tls::Arrived(Bytes sealed) const {
    BIO_write(SSL_get_rbio(Session), sealed.data(), static_cast<int>(sealed.size()));
}

bool Tls::Open(Buffer& plain) const {
    ERR_clear_error();
    for (;;) {
        uint8_t part[16384]; // the most that one record holds
        const int count = SSL_read(Session, part, sizeof part);
        // WANT_READ means only that the next record isn't complete yet. False covers an orderly
        // close by the peer too.
        if (count <= 0) return SSL_get_error(Session, count) == SSL_ERROR_WANT_READ;
        plain.insert(plain.end(), part, part + count);
    }
}

bool Tls::Seal(Bytes plain) const {
    return plain.empty() || SSL_write(Session, plain.data(), static_cast<int>(plain.size())) > 0;
}

Buffer Tls::Sealed() const {
    BIO* out = SSL_get_wbio(Session);
    Buffer sealed(BIO_ctrl_pending(out));
    if (!sealed.empty()) BIO_read(out, sealed.data(), static_cast<int>(sealed.size()));
    return sealed;
}
