#include "services/match/Certificate.h"

#include <openssl/bio.h>
#include <openssl/ec.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <memory>
#include <stdexcept>

namespace Ostrels::Online {

namespace {

constexpr long ValidSeconds = 10L * 365 * 24 * 3600;

template <class T>
using Owned = std::unique_ptr<T, void (*)(T*)>;

template <class Write>
std::string ToPem(Write&& write) {
    const Owned<BIO> memory(BIO_new(BIO_s_mem()), BIO_free_all);
    char* text = nullptr;
    if (!memory || write(memory.get()) != 1) throw std::runtime_error("A certificate could not be written");
    const long size = BIO_get_mem_data(memory.get(), &text);
    return {text, static_cast<size_t>(size)};
}

}  // namespace

Certificate MakeCertificate() {
    const Owned<EVP_PKEY> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const Owned<X509> certificate(X509_new(), X509_free);
    if (!key || !certificate) throw std::runtime_error("No key could be made");
    X509* made = certificate.get();
    X509_set_version(made, X509_VERSION_3);
    ASN1_INTEGER_set(X509_get_serialNumber(made), 1);
    X509_gmtime_adj(X509_getm_notBefore(made), -24 * 3600);  // for clocks that are behind
    X509_gmtime_adj(X509_getm_notAfter(made), ValidSeconds);
    X509_NAME* name = X509_get_subject_name(made);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("match rooms"), -1, -1,
                               0);
    X509_set_issuer_name(made, name);
    X509_set_pubkey(made, key.get());
    if (X509_sign(made, key.get(), EVP_sha256()) == 0) throw std::runtime_error("A certificate could not be signed");
    return {ToPem([&](BIO* out) { return PEM_write_bio_X509(out, made); }), ToPem([&](BIO* out) {
                return PEM_write_bio_PrivateKey(out, key.get(), nullptr, nullptr, 0, nullptr, nullptr);
            })};
}

}  // namespace Ostrels::Online
