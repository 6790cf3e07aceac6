/*
 * Tags one element in one view. NewTag tests the two enum arguments, then the kind of view, then
 * has tagTypeFor pick a tag type from the mode and the element's category. Only when these have
 * passed does it enter create, where the engine makes the tag and hands back its id.
 */
#include "engine/families/FamilySymbol.h"
#include "engine/tags/IndependentTag.h"
#include "engine/views/ViewKinds.h"
#include "interface/core/elements.h"
#include "interface/Creation/Document.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/tags/IndependentTag.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;
using DB::BuiltInCategory, DB::TagMode;

static const eng::FamilySymbol& tagTypeFor(const eng::Element& e, TagMode mode) {
  // Two modes fix the tag category whatever the element is; any other mode looks it up from the
  // element's own category.
  const BuiltInCategory tags = mode == TagMode::TM_ADDBY_MATERIAL        ? BuiltInCategory::OST_MaterialTags
                               : mode == TagMode::TM_ADDBY_MULTICATEGORY ? BuiltInCategory::OST_MultiCategoryTags
                                                                         : eng::tagCategoryOf(e.getCategoryId());
  const eng::FamilySymbol* type = eng::findTagType(e.document(), tags);
  // Has to be refused here, as the result is returned by reference and can't stand for none.
  if (!type) throw InvalidOperationException("There is no tag available.");
  return *type;
}

Ref<DB::IndependentTag> Document::NewTag(const Ref<DB::View>& dbview, const Ref<DB::Element>& elemToTag, bool addLeader,
                                         TagMode tagMode, DB::TagOrientation tagOrientation, const DB::XYZ& pnt) {
  return call(
      getDocument().ptr(),
      [&](const eng::DBView& view, const eng::Element& tagged, const DB::XYZ& point) {
        if (!isMember(tagMode)) throw ArgumentOutOfRangeException("tagMode", "Argument tagMode out of range.");
        if (!isMember(tagOrientation))
          throw ArgumentOutOfRangeException("tagOrientation", "Argument tagOrientation out of range.");
        if (eng::cast<eng::DBView3d>(&view)) throw ArgumentException("Tag cannot be added in 3D View.", "dbview");
        if (view.isTemplate) throw ArgumentException("Tag cannot be added in template view.", "dbview");
        const eng::FamilySymbol& type = tagTypeFor(tagged, tagMode);
        // A multi-category type in the document isn't enough: this element must also fit it. The
        // other modes skip the test.
        if (tagMode == TagMode::TM_ADDBY_MULTICATEGORY && !canBeTaggedBy(tagged, type))
          throw InvalidOperationException(
              "You can not create a Multi-Category Tag to a component without the same filter parameter.");
        return create<DB::IndependentTag>(
            engine(getDocument()), {"", "Document regeneration failed."}, [&](eng::ADocument& document) {
              const DB::ElementId made = eng::IndependentTag::create(document, view.id(), {{tagged.id()}, {}}, type,
                                                                     point, addLeader, tagOrientation);
              // A default id means that no tag came of it, so it is turned into an exception
              // rather than returned as made.
              if (made == DB::ElementId()) throw InvalidOperationException("Tag creation failed.");
              return made;
            });
      },
      ARG(dbview), ARG(elemToTag), ARG(pnt));
}

}  // namespace Vantrel::Tarsil::Creation
