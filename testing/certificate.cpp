#include "testing/certificate.h"

#include <cstdio>
#include <memory>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <stdexcept>

namespace Testing {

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
using File = std::unique_ptr<std::FILE, Call<&std::fclose>>;

void Expect(bool success) {
  if (!success) throw std::runtime_error("Can't make a certificate.");
}

void AddExtension(X509* certificate, int kind, const char* value) {
  const std::unique_ptr<X509_EXTENSION, Call<&X509_EXTENSION_free>> extension(
      X509V3_EXT_conf_nid(nullptr, nullptr, kind, value));
  Expect(extension && X509_add_ext(certificate, extension.get(), -1));
}

SignedCertificate SelfSigned(EVP_PKEY* key) {
  SignedCertificate certificate(X509_new());
  X509* made = certificate.get();
  X509_set_version(made, X509_VERSION_3);
  ASN1_INTEGER_set(X509_get_serialNumber(made), 1);
  X509_gmtime_adj(X509_getm_notBefore(made), -60);
  X509_gmtime_adj(X509_getm_notAfter(made), 60 * 60);
  X509_set_pubkey(made, key);
  X509_NAME* name = X509_get_subject_name(made);
  X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC,
                             reinterpret_cast<const unsigned char*>("Glintara test"), -1, -1, 0);
  X509_set_issuer_name(made, name);
  AddExtension(made, NID_subject_alt_name, "IP:127.0.0.1");
  Expect(X509_sign(made, key, EVP_sha256()));
  return certificate;
}

File Create(const std::filesystem::path& path) {
  File file(std::fopen(path.c_str(), "w"));
  Expect(file != nullptr);
  return file;
}

}  // namespace

Certificate::Certificate() {
  const Key key(EVP_EC_gen("P-256"));
  Expect(key != nullptr);
  const auto certificate = SelfSigned(key.get());
  Expect(PEM_write_X509(Create(CertificateFile()).get(), certificate.get()));
  Expect(PEM_write_PrivateKey(Create(KeyFile()).get(), key.get(), nullptr, nullptr, 0, nullptr,
                              nullptr));
}

}  // namespace Testing
