// What public members get and what the engine gets for it: nulls and elements of other documents are refused, public
// objects become their engine objects. Not for add-ins. The shapes of members stand in Call.h.
#pragma once
#include <algorithm>
#include "engine/document/IApplication.h"
#include "engine/document/UndoScope.h"
#include "interface/core/Held.h"
#include "interface/core/Registry.h"
#include "runtime/Exceptions.h"
#include "runtime/Object.h"
#include "runtime/String.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil {

namespace eng = Vantrel::Engine;  // "WallType" is the public class, "eng::WallType" the engine's

using Exceptions::FunctionId;

// Marks the thread as being inside a public member, whose name its exceptions bear.
class TARSIL_MAINTAIN_STATE {
  const SourceLocation outer_ = FunctionId::member;
  [[noreturn]] static void throwUnguarded(const char* signature);
  [[noreturn]] static void throwForeignThread(SourceLocation member);
public:
  explicit TARSIL_MAINTAIN_STATE(SourceLocation member) {
    if (eng::IApplication::isForeignThread()) [[unlikely]]
      throwForeignThread(member);
    FunctionId::member = member;
  }
  ~TARSIL_MAINTAIN_STATE() { FunctionId::member = outer_; }
  TARSIL_MAINTAIN_STATE(const TARSIL_MAINTAIN_STATE&) = delete;
  static bool live() { return FunctionId::member.line(); }
  // Finds members without an envelope: in debug builds nobody else reaches an engine object.
  static void require([[maybe_unused]] const char* signature) {
#ifndef NDEBUG
    if (!live()) throwUnguarded(signature);
#endif
  }
};

// --- as they are given

// Describes an argument that must not be null.
struct ManagedToNativeParameter {
  const char* argName;
  SourceLocation at;
  explicit ManagedToNativeParameter(const char* name, SourceLocation place = SourceLocation::current())
      : argName(name),
        at(place) {}
  std::string ToString() const;
};
template<class T> struct Arg {
  const T& value;
  ManagedToNativeParameter info;
  Arg(const T& v, const ManagedToNativeParameter& i) : value(v), info(i) {}
};
#define ARG(x) ::Vantrel::Tarsil::Arg(x, ::Vantrel::Tarsil::ManagedToNativeParameter(#x))

// An object that may be null. Its engine form is a pointer: set<&eng::MaterialElem::cutPatternId>(this,
// OPTIONAL(pattern))
template<class T> struct Optional {
  const T& value;
  explicit Optional(const T& v) : value(v) {}
};
#define OPTIONAL(x) \
  ::Vantrel::Tarsil::Arg(::Vantrel::Tarsil::Optional(x), ::Vantrel::Tarsil::ManagedToNativeParameter(#x))

template<class T> bool isNull(const T& x) {
  if constexpr (requires { x.IsNull(); }) return x.IsNull();
  else if constexpr (requires { x.ptr(); }) return !x;
  else if constexpr (requires { x.second; }) return isNull(x.first) || isNull(x.second);
  else if constexpr (requires { x.begin(); }) return std::any_of(x.begin(), x.end(), [](auto& i) { return isNull(i); });
  else return false;
}
[[noreturn]] void throwNullArgument(const ManagedToNativeParameter& info);

// For members that refuse a null without naming it.
template<class... T> void requireGiven(const T&... values) {
  if ((isNull(values) || ...))
    throw Exceptions::ArgumentNullException("", "Value cannot be null.", FunctionId::ofMember());
}
// For members that take no number which their enumeration does not know.
template<class E> void requireMember(E value, const char* argName = "") {
  if (!isMember(value)) throw Exceptions::ArgumentOutOfRangeException(argName, "", FunctionId::ofMember());
}

// --- as the engine gets them

// For a public object its engine object, checked to be alive; values and objects of add-ins as they are.
template<class P> auto& engine(const P* object) {
  TARSIL_MAINTAIN_STATE::require(__PRETTY_FUNCTION__);
  auto& native = object->native();
  using Native = std::conditional_t<std::is_const_v<std::remove_reference_t<decltype(native)>>,
                                    const typename P::Engine, typename P::Engine>;
  return static_cast<Native&>(native);
}
template<class P> auto& engine(const Ref<P>& object) {
  if constexpr (requires { object->native(); }) return engine(&*object);
  else return object;  // of an add-in, or complete in itself, as collections are
}
template<class T>
requires(!std::is_pointer_v<T>) const T& engine(const T& value) { return value; }
inline const std::string& engine(const String& text) { return text; }
template<class P> auto* engine(const Optional<Ref<P>>& object) {
  return object.value ? &engine(object.value) : nullptr;
}

template<class Self, class Owner, class... Key> auto& PartOf<Self, Owner, Key...>::native() const {
  const auto* part = std::apply([&](auto&... key) { return Self::Engine::find(engine(owner()), key...); }, key_);
  validateNativeInstance(part);
  return *part;
}

// --- the document that they are used in

template<class P> concept IsPart = requires(const P& p) { p.owner(); };

template<class P> eng::ADocument& documentOf(const P* object) {
  if constexpr (IsPart<P>) return documentOf(object->owner().ptr());
  else if constexpr (requires { engine(object).document(); }) return engine(object).document();
  else return engine(object);
}

// Elements and their parts, alone or in a collection, must be of that document.
template<class T> concept Collection = requires { typename T::value_type; };
template<class T> constexpr bool isCollection = Collection<T>;
template<class P> constexpr bool isCollection<Ref<P>> = Collection<P>;
template<class T> constexpr bool isPlaced = false;
template<Collection T> constexpr bool isPlaced<T> = isPlaced<typename T::value_type>;
template<Collection P> constexpr bool isPlaced<Ref<P>> = isPlaced<typename P::value_type>;
template<class P>
requires(!Collection<P>) constexpr bool isPlaced<Ref<P>> = IsPart<P> || requires(const P& p) { p.native().document(); };
template<class T> constexpr bool isPlaced<Optional<T>> = isPlaced<T>;
template<class P> constexpr bool hasDocument = isPlaced<Ref<P>> || requires(const P& p, eng::ADocument*& document) {
  document = &p.native();
};

template<class T> void requireIn(const eng::ADocument& document, const T& value, const char* argName) {
  if constexpr (!isPlaced<T>) return;
  else if constexpr (requires { value.value; }) requireIn(document, value.value, argName);
  else if constexpr (isCollection<T>)
    for (const auto& object : value) requireIn(document, object, argName);
  else if (value && &documentOf(value.ptr()) != &document)
    throw Exceptions::ArgumentException("The element belongs to another document.", argName, FunctionId::ofMember());
}

}  // namespace Vantrel::Tarsil
