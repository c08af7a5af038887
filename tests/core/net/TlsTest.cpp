/*
 * Runs a TLS client against an OpenSSL server inside one process, without sockets. The server's
 * session reads and writes memory BIOs, and Carry moves the sealed bytes between these and the
 * client. Agreed alternates the client's handshake steps with Carry until the client is done or
 * has failed. Server has to exist before the client, as it points SSL_CERT_FILE at its own
 * certificate. The same server is then met under its own name and under another one, and only the
 * first may lead to a connection.
 */
#include "core/net/Tls.h"

#include <gtest/gtest.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>

namespace {

// A server "till.example" that this process trusts.
class Server {
public:
    Server() : Key(EVP_RSA_gen(2048)), Certificate(X509_new()) {
        X509_gmtime_adj(X509_getm_notBefore(Certificate), -3600);
        X509_gmtime_adj(X509_getm_notAfter(Certificate), 3600);
        X509_set_pubkey(Certificate, Key);
        X509_NAME* name = X509_get_subject_name(Certificate);
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>("till.example"), -1, -1,
                                   0);
        // Issuer and subject are the same and the key signs itself, so this certificate is its own
        // root and no chain is needed.
        X509_set_issuer_name(Certificate, name);
        X509_sign(Certificate, Key, EVP_sha256());

        // The process id keeps test processes that run side by side from overwriting each other's
        // file.
        const std::string path = testing::TempDir() + "trusted" + std::to_string(getpid());
        FILE* file = fopen(path.c_str(), "w");
        PEM_write_X509(file, Certificate);
        fclose(file);
        setenv("SSL_CERT_FILE", path.c_str(), 1);

        Context = SSL_CTX_new(TLS_server_method());
        SSL_CTX_use_certificate(Context, Certificate);
        SSL_CTX_use_PrivateKey(Context, Key);
    }
    ~Server() {
        unlink(getenv("SSL_CERT_FILE"));
        // The context holds its own references to certificate and key, so each is still released
        // once here.
        SSL_CTX_free(Context);
        X509_free(Certificate);
        EVP_PKEY_free(Key);
    }
    SSL* Session() const {
        SSL* session = SSL_new(Context);
        // The session takes over both BIOs, the first to read from and the second to write to;
        // SSL_free releases them.
        SSL_set_bio(session, BIO_new(BIO_s_mem()), BIO_new(BIO_s_mem()));
        SSL_set_accept_state(session);
        return session;
    }

private:
    EVP_PKEY* Key;
    X509* Certificate;
    SSL_CTX* Context;
};

void Carry(Tls& client, SSL* server) {
    const Buffer up = client.Sealed();
    BIO_write(SSL_get_rbio(server), up.data(), static_cast<int>(up.size()));
    // Its result is not looked at: it reports an error while the server waits for more bytes, and
    // does nothing once the handshake is complete.
    SSL_do_handshake(server);
    Buffer down(BIO_ctrl_pending(SSL_get_wbio(server)));
    if (!down.empty()) BIO_read(SSL_get_wbio(server), down.data(), static_cast<int>(down.size()));
    client.Arrived(down);
}

bool Agreed(Tls& client, SSL* server) {
    for (int round = 0; round < 10 && !client.Failed(); round++) {
        if (client.Shake()) return true;
        Carry(client, server);
    }
    return false;
}

TEST(Tls, OnlyWithWhomTheCertificateNames) {
    const Server server;
    for (const auto& [host, good] : {std::pair("till.example", true), std::pair("other.example", false)}) {
        SSL* peer = server.Session();
        Tls client(host);
        ASSERT_EQ(Agreed(client, peer), good) << host;
        if (good) {
            // The client can be done while its last handshake bytes still wait to be sent. The
            // server needs them before it can write.
            Carry(client, peer);
            SSL_write(peer, "hello", 5);
            Carry(client, peer);
            Buffer plain;
            EXPECT_TRUE(client.Open(plain));
            EXPECT_EQ(std::string(plain.begin(), plain.end()), "hello");
        }
        SSL_free(peer);
    }
}

} // namespace
