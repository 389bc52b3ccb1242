#include "apps/templates/PreviewSamples.h"

#include "framework/ui/popups/PopUpCustomData.h"

namespace Ostrels {
namespace {

struct Sample {
    const char* Address;
    std::any (*Make)();
};

std::any MakeQuestion() {
    BasePopUpCustomData question;
    question.Title = "Leave the shop?";
    question.Message = "What you have chosen will not be kept.";
    return question;
}

std::any MakeInput() {
    InputPopUpCustomData question;
    question.Title = "A new name";
    question.Message = "What shall your team be called?";
    question.InputPlaceHolder = "Name";
    return question;
}

constexpr Sample Samples[] = {{"popups/message", &MakeQuestion}, {"popups/input", &MakeInput}};

}  // namespace

std::any PreviewSamples::Find(const std::string& address) {
    for (const Sample& sample : Samples) {
        if (address == sample.Address) return sample.Make();
    }
    return {};
}

}  // namespace Ostrels
