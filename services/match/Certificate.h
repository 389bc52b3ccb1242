#pragma once
#include <filesystem>
#include <string>

namespace Ostrels::Online {

// Both as PEM.
struct Certificate {
    std::string Public;
    std::string Key;
};

// A fresh key and a certificate that it signs itself, for servers whose clients are told which certificate to trust.
// Throws when the system can't make one.
Certificate MakeCertificate();

// The one in that file, which only its owner can read. When there is none, or an unusable one, a fresh one is kept
// there.
Certificate KeepCertificate(const std::filesystem::path& file);

}  // namespace Ostrels::Online
