/*
 * Plays a TLS server for tests with OpenSSL kept away from the network: encrypted bytes pass
 * through two memory buffers, and turn() carries them between these and the connection. Text to
 * send is encrypted at once but leaves with the next turn(). Decrypted text gathers in `received`,
 * which a new connection doesn't clear.
 */
#pragma once

#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>

#include <memory>
#include <optional>
#include <string>

#include "fresh_folder.h"
#include "server/tcp.h"

// The listening end of TLS as "localhost", with a certificate that it has signed itself. It serves the newest
// connection, and moves only in turn().
class TlsPeer {
 public:
  TlsPeer() {
    const Owned<EVP_PKEY> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const Owned<X509> certificate(X509_new(), X509_free);
    X509_NAME* const name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("localhost"), -1, -1,
                               0);
    // An issuer equal to the subject, signed with the certificate's own key, lets the file serve
    // as its own authority.
    X509_set_issuer_name(certificate.get(), name);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
    X509_set_pubkey(certificate.get(), key.get());
    // The signature covers all fields, so it must come after the last of them is set.
    X509_sign(certificate.get(), key.get(), EVP_sha256());
    SSL_CTX_use_certificate(m_context.get(), certificate.get());
    // The context holds its own references to certificate and key, so both may be let go at the
    // end of the constructor.
    SSL_CTX_use_PrivateKey(m_context.get(), key.get());
    const Owned<BIO> file(BIO_new_file(certificateFile().c_str(), "w"), BIO_free_all);
    PEM_write_bio_X509(file.get(), certificate.get());
  }

  std::string certificateFile() const { return m_folder.path() + "/certificate.pem"; }

  std::string received;
  void send(std::string_view bytes) { SSL_write(m_tls.get(), bytes.data(), int(bytes.size())); }

  void turn(TcpListener& listener) {
    if (auto connection = listener.accept()) begin(std::move(*connection));
    if (!m_connection) return;
    for (std::string in; m_connection->receive(in, SIZE_MAX) && !in.empty(); in.clear())
      BIO_write(SSL_get_rbio(m_tls.get()), in.data(), int(in.size()));
    char piece[1 << 14];
    // SSL_read also moves the handshake on. Until that is done it gives no bytes, but its answers
    // wait in the outgoing buffer, which is therefore emptied afterwards.
    for (int size; (size = SSL_read(m_tls.get(), piece, sizeof piece)) > 0;) received.append(piece, std::size_t(size));
    ERR_clear_error();  // the thread's list, which the other end would take for its own
    for (int size; (size = BIO_read(SSL_get_wbio(m_tls.get()), piece, sizeof piece)) > 0;)
      m_out.append(piece, std::size_t(size));
    m_connection->send(m_out, SIZE_MAX);
  }

 private:
  template <class T>
  using Owned = std::unique_ptr<T, void (*)(T*)>;

  void begin(TcpConnection connection) {
    m_connection.emplace(std::move(connection));
    m_out.clear();
    m_tls.reset(SSL_new(m_context.get()));
    // The SSL object owns both buffers from here on and frees them when the next connection
    // replaces it.
    SSL_set_bio(m_tls.get(), BIO_new(BIO_s_mem()), BIO_new(BIO_s_mem()));
    SSL_set_accept_state(m_tls.get());
  }

  FreshFolder m_folder;
  Owned<SSL_CTX> m_context{SSL_CTX_new(TLS_server_method()), SSL_CTX_free};
  Owned<SSL> m_tls{nullptr, SSL_free};
  std::optional<TcpConnection> m_connection;
  std::string m_out;
};
