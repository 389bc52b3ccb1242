#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <string_view>

#include "services/web/Message.h"

namespace Ostrels::Online {

// Puts values in place of words such as "$SERVER". Words without a value stay.
std::string FillIn(std::string_view text, const std::map<std::string_view, std::string>& values);

// What players see in their browser: HTML files, each with its text in all languages.
class Pages {
public:
    explicit Pages(std::filesystem::path folder) : _folder(std::move(folder)) {}

    // `values` may be any text. Begins in the language that the reader chose on the page before or prefers in general.
    Reply Show(const Request& request, const std::string& page,
               const std::map<std::string_view, std::string>& values = {}, int status = 200) const;

private:
    std::string Read(const std::string& page) const;

    std::filesystem::path _folder;
};

}  // namespace Ostrels::Online
