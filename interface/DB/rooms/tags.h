// Tags know what they speak of by its own class. Not for add-ins.
#pragma once
#include "engine/families/FamilySymbol.h"
#include "engine/rooms/RoomTag.h"
#include "interface/core/elements.h"
#include "interface/DB/rooms/SpatialElement.h"
#include "interface/DB/rooms/SpatialElementTag.h"

namespace Vantrel::Tarsil {

// Gives null when the tag has no element, but throws when it has one of another class than P. The
// default for the place is taken where the function is called, so errors point to the caller.
template<class P> Ref<P> taggedBy(const DB::SpatialElementTag* tag, SourceLocation at = SourceLocation::current()) {
  const auto find = [&] {
    const Ref<DB::SpatialElement> tagged = tag->get_SpatialElement();
    const Ref<P> own = as<P>(tagged);
    if (tagged && !own)
      throw Exceptions::InternalException("Unexpected type of SpatialElement returned by SpatialElementTag",
                                          FunctionId::ofMember());
    return own;
  };
  return call(find, at);
}
// Shares setType's check among the kinds of tag, with the message that suits them.
template<class T> void setTagType(const DB::SpatialElementTag* tag, const Arg<Ref<T>>& type) {
  setType(tag, type, "Spatial element tag type is not valid for this spatial element tag.");
}

}  // namespace Vantrel::Tarsil
