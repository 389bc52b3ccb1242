#pragma once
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

}  // namespace Ostrels::Online
