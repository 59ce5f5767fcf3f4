#include "engine/server/certificate.h"

#include <chrono>
#include <ctime>
#include <memory>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <stdexcept>

namespace Engine {

namespace {

template <auto Function>
struct Call {
  template <class T>
  void operator()(T* object) const {
    Function(object);
  }
};
using Key = std::unique_ptr<EVP_PKEY, Call<&EVP_PKEY_free>>;
using SignedCertificate = std::unique_ptr<X509, Call<&X509_free>>;

void Expect(bool success) {
  if (!success) throw std::runtime_error("Can't make a certificate.");
}

void AddExtension(X509* certificate, int kind, const char* value) {
  const std::unique_ptr<X509_EXTENSION, Call<&X509_EXTENSION_free>> extension(
      X509V3_EXT_conf_nid(nullptr, nullptr, kind, value));
  Expect(extension && X509_add_ext(certificate, extension.get(), -1));
}

std::time_t SecondsOf(UtcTime time) {
  return std::chrono::floor<std::chrono::seconds>(time).time_since_epoch().count();
}

SignedCertificate Sign(EVP_PKEY* key, const char* names, UtcTime end) {
  SignedCertificate certificate(X509_new());
  X509* made = certificate.get();
  X509_set_version(made, X509_VERSION_3);
  ASN1_INTEGER_set(X509_get_serialNumber(made), 1);
  ASN1_TIME_set(X509_getm_notBefore(made), 0);
  ASN1_TIME_set(X509_getm_notAfter(made), SecondsOf(end));
  X509_set_pubkey(made, key);
  X509_NAME* name = X509_get_subject_name(made);
  X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC,
                             reinterpret_cast<const unsigned char*>("Glintara on this machine"), -1,
                             -1, 0);
  X509_set_issuer_name(made, name);
  AddExtension(made, NID_subject_alt_name, names);
  Expect(X509_sign(made, key, EVP_sha256()));
  return certificate;
}

template <class Write>
std::string Pem(Write write) {
  const std::unique_ptr<BIO, Call<&BIO_free_all>> memory(BIO_new(BIO_s_mem()));
  Expect(memory && write(memory.get()));
  const char* text = nullptr;
  const long size = BIO_get_mem_data(memory.get(), &text);
  return {text, static_cast<std::size_t>(size)};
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
  const std::unique_ptr<BIO, Call<&BIO_free_all>> pem(
      BIO_new_mem_buf(certificate.data(), static_cast<int>(certificate.size())));
  const SignedCertificate read(PEM_read_bio_X509(pem.get(), nullptr, nullptr, nullptr));
  std::time_t moment = SecondsOf(time);
  return read && X509_cmp_time(X509_get0_notAfter(read.get()), &moment) > 0;
}

}  // namespace Engine
