/*
 * Makes self-signed certificates with OpenSSL and turns stored ones into a context for TLS
 * connections. Certificate and key are kept as PEM text and parsed anew for each check or context.
 * OpenSSL's objects are held by smart pointers, so they are freed when a step throws.
 */
#include "engine/server/certificate.h"

#include <chrono>
#include <ctime>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <stdexcept>

namespace Engine {

namespace {

// Makes a deleter type from a C function, so that the pointers need not store one.
template <auto Function>
struct Call {
  template <class T>
  void operator()(T* object) const {
    Function(object);
  }
};
using Key = std::unique_ptr<EVP_PKEY, Call<&EVP_PKEY_free>>;
using SignedCertificate = std::unique_ptr<X509, Call<&X509_free>>;
using Memory = std::unique_ptr<BIO, Call<&BIO_free_all>>;

void Expect(bool success) {
  if (!success) throw std::runtime_error("Can't make a certificate.");
}

void AddExtension(X509* certificate, int kind, const char* value) {
  const std::unique_ptr<X509_EXTENSION, Call<&X509_EXTENSION_free>> extension(
      X509V3_EXT_conf_nid(nullptr, nullptr, kind, value));
  Expect(extension && X509_add_ext(certificate, extension.get(), -1));
}

// Rounds down, also for times before 1970.
std::time_t SecondsOf(UtcTime time) {
  return std::chrono::floor<std::chrono::seconds>(time).time_since_epoch().count();
}

SignedCertificate Sign(EVP_PKEY* key, const char* names, UtcTime end) {
  SignedCertificate certificate(X509_new());
  X509* made = certificate.get();
  X509_set_version(made, X509_VERSION_3);
  ASN1_INTEGER_set(X509_get_serialNumber(made), 1);
  // 0 is the start of 1970.
  ASN1_TIME_set(X509_getm_notBefore(made), 0);
  ASN1_TIME_set(X509_getm_notAfter(made), SecondsOf(end));
  X509_set_pubkey(made, key);
  X509_NAME* name = X509_get_subject_name(made);
  X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC,
                             reinterpret_cast<const unsigned char*>("Glintara on this machine"), -1,
                             -1, 0);
  // Issuer and subject are the same, as the certificate is signed with its own key.
  X509_set_issuer_name(made, name);
  AddExtension(made, NID_subject_alt_name, names);
  // Has to come last, because the signature covers all fields set above. It returns the
  // signature's size, or 0 on failure.
  Expect(X509_sign(made, key, EVP_sha256()));
  return certificate;
}

template <class Write>
std::string Pem(Write write) {
  const Memory memory(BIO_new(BIO_s_mem()));
  Expect(memory && write(memory.get()));
  // The text belongs to the memory BIO; the returned string copies it before that is freed.
  const char* text = nullptr;
  const long size = BIO_get_mem_data(memory.get(), &text);
  return {text, static_cast<std::size_t>(size)};
}

// Reads from `pem` without copying it, so the string has to outlive the result.
Memory Open(const std::string& pem) {
  return Memory(BIO_new_mem_buf(pem.data(), static_cast<int>(pem.size())));
}

// Null when the text holds no readable key; the callers check for it.
Key ReadKey(const std::string& pem) {
  return Key(PEM_read_bio_PrivateKey(Open(pem).get(), nullptr, nullptr, nullptr));
}

SignedCertificate Read(const std::string& pem) {
  return SignedCertificate(PEM_read_bio_X509(Open(pem).get(), nullptr, nullptr, nullptr));
}

}  // namespace

Certificate Certificate::SelfSigned(const char* names, UtcTime end) {
  const Key key(EVP_EC_gen("P-256"));
  Expect(key != nullptr);
  const auto certificate = Sign(key.get(), names, end);
  return {Pem([&](BIO* memory) { return PEM_write_bio_X509(memory, certificate.get()); }),
          Pem([&](BIO* memory) {
            return PEM_write_bio_PrivateKey(memory, key.get(), nullptr, nullptr, 0, nullptr,
                                            nullptr);
          })};
}

bool Certificate::IsValidAt(UtcTime time) const {
  const SignedCertificate read = Read(certificate);
  const Key secret = ReadKey(key);
  std::time_t moment = SecondsOf(time);
  // Verifying with the key itself shows that the two belong together. The comparison gives 0 for
  // an unreadable date, which counts as invalid too. The start isn't checked.
  return read && secret && X509_verify(read.get(), secret.get()) == 1 &&
         X509_cmp_time(X509_get0_notAfter(read.get()), &moment) > 0;
}

std::shared_ptr<SSL_CTX> Certificate::ForConnections() const {
  std::shared_ptr<SSL_CTX> connections(SSL_CTX_new(TLS_server_method()), &SSL_CTX_free);
  const SignedCertificate shown = Read(certificate);
  const Key secret = ReadKey(key);
  // The certificate goes first: OpenSSL then refuses a key that doesn't belong to it.
  if (!shown || !secret || SSL_CTX_use_certificate(connections.get(), shown.get()) != 1 ||
      SSL_CTX_use_PrivateKey(connections.get(), secret.get()) != 1) {
    throw std::runtime_error("The server's certificate can't be used.");
  }
  // A write may return after part of its bytes, so a slow client's progress shows early. Idle
  // connections give back their buffers.
  SSL_CTX_set_mode(connections.get(), SSL_MODE_ENABLE_PARTIAL_WRITE | SSL_MODE_RELEASE_BUFFERS);
  return connections;
}

}  // namespace Engine
