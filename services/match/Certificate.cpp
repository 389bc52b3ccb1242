#include "services/match/Certificate.h"

#include <fcntl.h>
#include <openssl/bio.h>
#include <openssl/ec.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <unistd.h>

#include <fstream>
#include <iterator>
#include <memory>
#include <optional>
#include <stdexcept>

#include "wire/MessageChannel.h"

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

std::optional<Certificate> TryRead(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    const std::string text(std::istreambuf_iterator<char>(stream), {});
    const size_t key = text.find("-----BEGIN PRIVATE KEY-----");
    if (key == std::string::npos) return {};
    try {
        Certificate found{text.substr(0, key), text.substr(key)};
        MessageChannel::ServerTls(found.Public, found.Key);
        return found;
    } catch (const std::exception&) {
        return {};  // a damaged one
    }
}

void Write(const std::filesystem::path& file, const std::string& text) {
    std::filesystem::path fresh = file;
    fresh += ".new";
    std::filesystem::remove(fresh);
    const int handle = open(fresh.c_str(), O_WRONLY | O_CREAT | O_EXCL, S_IRUSR | S_IWUSR);
    const bool isWritten = handle >= 0 && write(handle, text.data(), text.size()) == static_cast<ssize_t>(text.size());
    if (handle >= 0) close(handle);
    if (!isWritten) throw std::runtime_error("The key of the match rooms cannot be written to " + file.string());
    std::filesystem::rename(fresh, file);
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

Certificate KeepCertificate(const std::filesystem::path& file) {
    if (std::optional<Certificate> kept = TryRead(file)) return *kept;
    Certificate fresh = MakeCertificate();
    Write(file, fresh.Public + fresh.Key);
    return fresh;
}

}  // namespace Ostrels::Online
