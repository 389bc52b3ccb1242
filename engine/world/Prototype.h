#pragma once
#include <cstdint>
#include <memory>

namespace Engine {

struct TemplateInstance;
class Template;

/// What a template can be copied from: another template, or a child that was authored only to be copied.
struct PrototypeSource {
    std::shared_ptr<const Template> Source;
    uint32_t Node = 0;
    std::weak_ptr<const TemplateInstance> Within;  // where references to the outside lead

    explicit operator bool() const { return Source != nullptr; }
};

/// An authored field for things that are made many times: "_cell": "tpl:shop/cell" or "_cell": "#cell" for a child of
/// the same template. `world.Instantiate(_cell, parent)` makes one and gives its T.
template <class T>
class Prototype : public PrototypeSource {};

}  // namespace Engine
