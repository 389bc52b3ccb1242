#include "services/web/Pages.h"

#include <fstream>
#include <stdexcept>

#include "services/web/Routes.h"

namespace Ostrels::Online {

namespace {

std::string EscapeHtml(std::string_view text) {
    std::string escaped;
    for (const char letter : text) {
        const bool isPlain = std::string_view("&<>\"'").find(letter) == std::string_view::npos;
        escaped += isPlain ? std::string(1, letter) : "&#" + std::to_string(letter) + ";";
    }
    return escaped;
}

bool PrefersGerman(const Request& request) {
    if (const auto fields = DecodeQuery(request.Body); fields.contains("language"))
        return fields.at("language") == "de";
    // Browsers name the dearest first.
    const std::string_view languages = request.Header("accept-language");
    return languages.find("de") < languages.find("en");
}

}  // namespace

std::string FillIn(std::string_view text, const std::map<std::string_view, std::string>& values) {
    std::string filled;
    for (size_t at = 0; at < text.size();) {
        const size_t word = std::min(text.find('$', at), text.size());
        filled += text.substr(at, word - at);
        const size_t end = std::min(text.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ", word + 1), text.size());
        const std::string_view name = text.substr(word, end - word);
        const auto value = values.find(name);
        filled += value == values.end() ? name : std::string_view(value->second);
        at = end;
    }
    return filled;
}

std::string Pages::Read(const std::string& page) const {
    const std::filesystem::path file = _folder / (page + ".html");
    std::ifstream stream(file);
    if (!stream) throw std::runtime_error("Cannot read " + file.string());
    return {std::istreambuf_iterator<char>(stream), {}};
}

Reply Pages::Show(const Request& request, const std::string& page,
                  const std::map<std::string_view, std::string>& values, int status) const {
    std::map<std::string_view, std::string> escaped;
    for (const auto& [name, value] : values) escaped[name] = EscapeHtml(value);
    const bool isGerman = PrefersGerman(request);
    return {status,
            FillIn(Read("layout"), {{"$CONTENT", FillIn(Read(page), escaped)},
                                    {"$ENGLISH", isGerman ? "" : "checked"},
                                    {"$GERMAN", isGerman ? "checked" : ""}}),
            "text/html; charset=utf-8"};
}

}  // namespace Ostrels::Online
