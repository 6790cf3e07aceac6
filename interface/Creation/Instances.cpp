// Instances of families, wherever they can stand.
#include "engine/datums/Level.h"
#include "engine/families/ControlIconElem.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/geometry/planes.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/views/DBView.h"
#include "engine/walls/VWall.h"
#include "interface/core/checks.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/Document.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;
using DB::Structure::StructuralType;

static const char* const kNotRenewed = "Could not regenerate";
static const char* const kNoReference =
    "The Reference of the input face is null.  If the face was obtained from Element.Geometry, make sure to turn on "
    "the "
    "option 'ComputeReferences'.";

// Gives back the very argument it tests, so a call can stand inside another expression. The result
// refers to that argument and must not outlive it.
template<class T> static const T& required(const T& value, const char* argName) {
  const bool isNull = [&] {
    // Types with their own IsNull, such as DB::XYZ, are asked that way, others by operator !. The
    // if constexpr keeps the branch that does not fit a type from being instantiated.
    if constexpr (requires { value.IsNull(); }) return value.IsNull();
    else return !value;
  }();
  if (isNull) throw ArgumentNullException(argName, "Value cannot be null.", FunctionId::ofMember());
  return value;
}
static Ref<DB::Reference> referenceOf(const Ref<DB::Face>& face) {
  // A face can come without a reference, and the face overloads build on nothing else, so it is
  // refused with a text that tells the caller how to get one.
  if (const Ref<DB::Reference> own = required(face, "face")->get_Reference()) return own;
  throw ArgumentException(kNoReference, "face", FunctionId::ofMember());
}

// Checks what it is given and gives what makes the instance: one alone, or one of many.
struct InstanceMaker {
  using Make = std::function<DB::ElementId(eng::ADocument&)>;
  // The checks read the document through this const reference; changes go through the document a
  // Make is handed when it runs.
  const eng::ADocument& here;

  // A null symbol is reported under the caller's argName, which may be empty; one that fails the
  // document check is reported as "symbol".
  const eng::FamilySymbol& symbolOf(const Ref<DB::FamilySymbol>& symbol, const char* argName) const {
    requireIn(here, required(symbol, argName), "symbol");
    return engine(symbol);
  }

  // What is drawn in one plane belongs to the first plan of its level. Invalid: there is none, or it is a title block.
  DB::ElementId planOf(const eng::FamilySymbol& type, const eng::Level& level) const {
    // The smallest id wins, whatever order the views come in: plans with ids 40, 12 and 30 give
    // 12. A title block returns before the search, with first still invalid.
    DB::ElementId first;
    if (type.getCategoryId() == DB::BuiltInCategory::OST_TitleBlocks) return first;
    here.elements().each(eng::classOf<eng::DBView>(), [&](const eng::Element& e) {
      const bool isPlan = static_cast<const eng::DBView&>(e).getGenElemId() == level.id();
      if (isPlan && (first == DB::ElementId() || e.id() < first)) first = e.id();
    });
    return first;
  }

  // The arguments are checked now and the creation is deferred: the result is a function that make
  // or NewFamilyInstances runs inside a document change.
  Make at(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol, const DB::XYZ& direction,
          const Ref<DB::Element>& host, const Ref<DB::Level>& level, StructuralType structuralType) const {
    const eng::FamilySymbol& type = symbolOf(symbol, "");
    required(location, "location");
    requireMember(structuralType, "structuralType");
    requireIn(here, host, "host");
    requireIn(here, level, "level");
    // Inside a family's own document nothing counts as drawn, so a 2D family placed there follows
    // the same rules as a solid one.
    const bool isDrawn = !eng::getOwnerFamily(here) && here.at<eng::Family>(type.familyId).is2d();
    // A drawn instance needs both a level and a plan of that level. Without either, the id stays
    // invalid and the next test refuses it; a level passed as the host alone does not help.
    const DB::ElementId view = isDrawn && level ? planOf(type, engine(level)) : DB::ElementId();
    if (isDrawn && view == DB::ElementId())
      throw InvalidOperationException(
          "Instances of this family are drawn in a view. Name the view in place of a level.", FunctionId::ofMember());
    const eng::Element* in = host ? &engine(host) : nullptr;
    const bool isOnLevel = eng::cast<eng::Level>(in);
    if (isDrawn && in && !isOnLevel)
      throw InvalidOperationException("Instances of this family are drawn in a view. They stand in no host.",
                                      FunctionId::ofMember());
    // The level is the first of these that applies: the level given, the host if it is itself a
    // level, the host's own level, or none, which leaves the id invalid.
    const DB::ElementId on = level ? engine(level).id() : isOnLevel ? in->id() : in ? in->levelId : DB::ElementId();
    const auto* ground = isDrawn ? nullptr : here.find<eng::Level>(on);
    const bool isColumn = structuralType == StructuralType::Column || here.at<eng::Family>(type.familyId).isColumn();
    // A column starts at its level whatever its Z; other instances are lifted there only if Z is
    // exactly 0. On a level at 10, (2, 3, 0) becomes (2, 3, 10) for both, while (2, 3, 4) becomes
    // (2, 3, 10) for a column and stays for the others. A drawn instance keeps its point, since
    // ground is null.
    const bool isOnGround = ground && (isColumn || location.get_Z() == 0);
    const DB::XYZ at = isOnGround ? DB::XYZ(location.get_X(), location.get_Y(), ground->elevation) : location;
    // Values are copied, but type is held by reference and in by pointer, so the function must run
    // while both still stand in the document.
    return [=, &type](eng::ADocument& document) {
      const DB::ElementId made = eng::FamilyInstance::create(document, at, type, in, on, structuralType);
      const eng::FamilyInstance& instance = document.at<eng::FamilyInstance>(made);
      // An explicit direction wins: the wall is then not asked, even if it is flipped. The wall is
      // found through the hostId of the made instance rather than through in, so it is the host
      // the instance really got.
      if (!direction.IsNull()) document.edit(instance)->turnTo(direction);
      else if (const auto* wall = document.find<eng::VWall>(instance.hostId); wall && wall->flipped) {
        const auto turned = document.edit(instance);  // so it looks outwards, as its wall does
        turned->flippedX = turned->flippedY = true;
      }
      if (isDrawn) document.edit(instance)->ownerViewId = view;
      return made;
    };
  }
  Make along(const Ref<DB::Curve>& curve, const Ref<DB::FamilySymbol>& symbol, const Ref<DB::Level>& level,
             StructuralType structuralType) const {
    required(curve, "");
    const eng::FamilySymbol& type = symbolOf(symbol, "");
    requireMember(structuralType, "structuralType");
    requireIn(here, level, "level");
    // The curve is copied out of its wrapper, so the deferred function does not depend on the
    // caller's object.
    const geo::Curve line = engine(curve);
    if (structuralType == StructuralType::Column && line.kind() != geo::Curve::Kind::line)
      throw ArgumentException(
          "Non-linear curve should not be input to create a column, only linear curves are allowed.", "",
          FunctionId::ofMember());
    const DB::ElementId on = level ? engine(level).id() : DB::ElementId();
    return [=, &type](eng::ADocument& document) {
      return eng::FamilyInstance::create(document, line, type, on, structuralType);
    };
  }

  // What stands in walls has no place on a face. On a round one the nearest place counts.
  Make on(const Ref<DB::Reference>& reference, const Ref<DB::FamilySymbol>& symbol, const char* argName,
          const geo::Vec& place,
          std::function<DB::ElementId(eng::ADocument&, const eng::SketchPlane&, const eng::FamilySymbol&)> make) const {
    // Symbol and reference are checked now, but the plane is sought when the function runs, as
    // that may change the document. So a face that gives no plane fails inside the change, not
    // before it.
    const eng::FamilySymbol& type = symbolOf(symbol, argName);
    const geo::Reference support = reference->usedIn(here, "reference");
    return [=, &type](eng::ADocument& document) {
      // SketchPlane::on is tried first. If it gives an invalid id, a plane touching the support is
      // sought with the help of place, which is why callers pass a point even for a flat face.
      DB::ElementId on = eng::SketchPlane::on(document, support);
      if (on == DB::ElementId()) on = eng::SketchPlane::touching(document, support, place);
      const auto* plane = document.find<eng::SketchPlane>(on);
      const DB::ElementId category = type.getCategoryId();
      if (!plane || category == DB::BuiltInCategory::OST_Doors || category == DB::BuiltInCategory::OST_Windows)
        throw ApplicationException("", FunctionId::ofMember());
      return make(document, *plane, type);
    };
  }
  Make onFace(const Ref<DB::Reference>& reference, const DB::XYZ& location, const DB::XYZ& direction,
              const Ref<DB::FamilySymbol>& symbol, const char* locationName = "location",
              const char* directionName = "direction") const {
    // The symbol is checked here for the order of the errors alone: on checks it again, but after
    // the location and the direction. The names of those two are parameters so that a batch can
    // report them as fields of its data.
    symbolOf(symbol, "symbol");
    required(location, locationName);
    required(direction, directionName);
    return on(reference, symbol, "symbol", geo::toVec(location),
              [=](eng::ADocument& document, const auto& plane, const auto& type) {
                return eng::FamilyInstance::createOn(document, plane, location, direction, type);
              });
  }
  Make onFace(const Ref<DB::Reference>& reference, const Ref<DB::Line>& position,
              const Ref<DB::FamilySymbol>& symbol) const {
    // A null line is refused here, including one that from() got by casting a curve that is not a
    // line.
    const geo::Curve line = engine(required(position, "position"));
    if (!line.isBound()) throw ApplicationException("Invalid geometry object", FunctionId::ofMember());
    return on(reference, symbol, "symbol", line.from(),
              [=](eng::ADocument& document, const auto& plane, const auto& type) {
                // A touching plane meets a round face at one place, so a line that leaves that
                // plane is refused. For other planes this test is skipped. In both cases the
                // family must have a length.
                const bool leavesFace = plane.touches && !liesIn(line, *plane.getPlane());
                if (leavesFace || !document.at<eng::Family>(type.familyId).hasLength())
                  throw ApplicationException("", FunctionId::ofMember());
                return eng::FamilyInstance::createOn(document, plane, line, type);
              });
  }

  Make from(const FamilyInstanceCreationData& d) const {
    // Kinds 2, 7 and 8 have their own ways; 1, 3, 5 and 6 share the default, where fields their
    // constructor left out are passed at their initial values.
    switch (d.kind_) {
      case 2:
        return along(d.curve_, d.symbol_, d.level_, d.structuralType_);
      case 7:
        return onFace(referenceOf(d.face_), d.location_, d.referenceDirection_, d.symbol_, "instanceData->m_location",
                      "instanceData->m_referenceDirection");
      case 8:
        return onFace(referenceOf(d.face_), as<DB::Line>(d.curve_), d.symbol_);
      default:
        return at(d.location_, d.symbol_, d.referenceDirection_, d.host_, d.level_, d.structuralType_);
    }
  }
  static void turn(eng::ADocument& document, DB::ElementId made, const FamilyInstanceCreationData& d) {
    // Without an axis the angle has no effect.
    if (d.axis_)
      eng::ElementTransformUtils::rotateElements(document, std::vector{made}, engine(d.axis_), d.rotateAngle_);
  }
};

static Ref<DB::FamilyInstance> make(const Ref<DB::Document>& in, const InstanceMaker::Make& maker) {
  return create<DB::FamilyInstance>(engine(in), kNotRenewed, maker);
}

// --- at a point

Ref<DB::FamilyInstance> ItemFactoryBase::place(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                               const Ref<DB::Element>& host, const Ref<DB::Level>& level,
                                               StructuralType structuralType) {
  // With a null direction, an instance in a flipped wall is turned as the wall is.
  return make(getDocument(),
              InstanceMaker{engine(getDocument())}.at(location, symbol, nullptr, host, level, structuralType));
}
Ref<DB::FamilyInstance> ItemFactoryBase::NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                                           StructuralType structuralType) {
  return call([&] { return place(location, symbol, nullptr, nullptr, structuralType); });
}
Ref<DB::FamilyInstance> ItemFactoryBase::NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                                           const Ref<DB::Element>& host,
                                                           StructuralType structuralType) {
  return call([&] { return place(location, symbol, host, nullptr, structuralType); });
}
Ref<DB::FamilyInstance> ItemFactoryBase::NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                                           const DB::XYZ& referenceDirection,
                                                           const Ref<DB::Element>& host,
                                                           StructuralType structuralType) {
  return call([&] {
    const InstanceMaker maker{engine(getDocument())};
    // at takes a null direction as none given, so this overload has to refuse it itself.
    required(referenceDirection, "referenceDirection");
    return make(getDocument(), maker.at(location, symbol, referenceDirection, host, nullptr, structuralType));
  });
}

// --- along a line, on a face

Ref<DB::FamilyInstance> Document::NewFamilyInstance(const Ref<DB::Curve>& curve, const Ref<DB::FamilySymbol>& symbol,
                                                    const Ref<DB::Level>& level, StructuralType structuralType) {
  return call([&] {
    return make(getDocument(), InstanceMaker{engine(getDocument())}.along(curve, symbol, level, structuralType));
  });
}

Ref<DB::FamilyInstance> ItemFactoryBase::NewFamilyInstance(const Ref<DB::Reference>& reference, const DB::XYZ& location,
                                                           const DB::XYZ& referenceDirection,
                                                           const Ref<DB::FamilySymbol>& symbol) {
  return call([&] {
    const InstanceMaker maker{engine(getDocument())};
    return make(getDocument(), maker.onFace(required(reference, "reference"), location, referenceDirection, symbol));
  });
}
Ref<DB::FamilyInstance> ItemFactoryBase::NewFamilyInstance(const Ref<DB::Reference>& reference,
                                                           const Ref<DB::Line>& position,
                                                           const Ref<DB::FamilySymbol>& symbol) {
  return call([&] {
    return make(getDocument(),
                InstanceMaker{engine(getDocument())}.onFace(required(reference, "reference"), position, symbol));
  });
}
Ref<DB::FamilyInstance> ItemFactoryBase::NewFamilyInstance(const Ref<DB::Face>& face, const DB::XYZ& location,
                                                           const DB::XYZ& referenceDirection,
                                                           const Ref<DB::FamilySymbol>& symbol) {
  return call([&] {
    const InstanceMaker maker{engine(getDocument())};
    // The face is used only for its reference; from here on this equals the overload that takes a
    // reference.
    return make(getDocument(), maker.onFace(referenceOf(face), location, referenceDirection, symbol));
  });
}
Ref<DB::FamilyInstance> ItemFactoryBase::NewFamilyInstance(const Ref<DB::Face>& face, const Ref<DB::Line>& position,
                                                           const Ref<DB::FamilySymbol>& symbol) {
  return call([&] {
    return make(getDocument(), InstanceMaker{engine(getDocument())}.onFace(referenceOf(face), position, symbol));
  });
}

Ref<DB::FamilyInstance> ItemFactoryBase::NewFamilyInstance(const Ref<DB::Line>& line,
                                                           const Ref<DB::FamilySymbol>& symbol,
                                                           const Ref<DB::View>& specView) {
  return call([&] {
    eng::ADocument& here = engine(getDocument());
    const geo::Curve drawn = engine(required(line, "line"));
    const eng::FamilySymbol& type = InstanceMaker{here}.symbolOf(symbol, "symbol");
    if (!here.at<eng::Family>(type.familyId).isCurveBased)
      throw InvalidOperationException("This method is only applicable for the curve based family.");
    requireIn(here, required(specView, "view"), "view");
    const eng::DBView& view = engine(specView);
    const std::optional<geo::Frame> plane = view.getPlane();
    if (!plane) throw ArgumentException("Cannot make such type of family in this view.", "view");
    // The ends are tested before the plane, so an endless line is reported as an invalid curve
    // even when it lies in the plane of the view.
    if (!drawn.isBound()) throw ArgumentException("Invalid curve.", "line");
    if (!liesIn(drawn, *plane)) throw ArgumentException("The line is not in the plane of view.", "line");
    return create<DB::FamilyInstance>(here, "Failed to create the instance.", [&](eng::ADocument& document) {
      // The sketch plane is asked of the view inside the change. The line is placed on it, and the
      // owner is set afterwards because the instance must exist first.
      const DB::ElementId on = eng::SketchPlane::on(view);
      const DB::ElementId made = eng::FamilyInstance::createOn(document, document.at<eng::SketchPlane>(on), drawn,
                                                               type);
      document.edit(*document.find(made))->ownerViewId = view.id();
      return made;
    });
  });
}

// --- many at once

Ref<DB::ElementSet> ItemFactoryBase::NewFamilyInstances(const std::vector<Ref<FamilyInstanceCreationData>>& dataList) {
  return call(
      [&](const auto& all) {
        eng::ADocument& here = engine(getDocument());
        // The whole list is handled in one change. Each item is checked just before it is made,
        // when those ahead of it have already been through creation, so an exception for the third
        // comes after the first two.
        const std::vector<DB::ElementId> made = change(here, kNotRenewed, [&] {
          std::vector<DB::ElementId> ids;
          for (const auto& data : all) ids.push_back(InstanceMaker{here}.from(*data)(here));
          // Turning waits until the creation of all items is through. An id that finds no element
          // is not turned, but stays in ids, which list receives.
          for (std::size_t i = 0; i < ids.size(); ++i)
            if (here.find(ids[i])) InstanceMaker::turn(here, ids[i], *all[i]);  // else its family cannot stand so
          return ids;
        });
        return list<DB::ElementSet, DB::Element>(here, made);
      },
      ARG(dataList));
}

// --- what flips them

Ref<DB::Control> FamilyItemFactory::NewControl(DB::ControlShape controlShape, const Ref<DB::View>& view,
                                               const DB::XYZ& origin) {
  return call(
      getDocument().ptr(),
      [&](const eng::DBView& in, const DB::XYZ& at) {
        const DB::ViewType kind = in.getViewType();
        if (kind != DB::ViewType::FloorPlan && kind != DB::ViewType::CeilingPlan)
          throw ArgumentException("The view type must be FloorPlan or CeilingPlan.", "view");
        if (!isMember(controlShape)) throw ArgumentOutOfRangeException("controlShape", "");
        return create<DB::Control>(
            engine(getDocument()), "Document regeneration failed.", [&](eng::ADocument& document) {
              using enum DB::ControlShape;
              const auto made = document.add<eng::ControlIconElem>();
              made->shape = controlShape;
              made->origin = at;
              made->ownerViewId = in.id();
              // The two horizontal arrows get the x axis as base direction; the other shapes keep
              // the one a new icon starts with.
              const bool isLevel = controlShape == HorizontalArrow || controlShape == DoubleHorizontalArrow;
              if (isLevel) made->baseDir = DB::XYZ(1, 0, 0);
              return made->id();
            });
      },
      ARG(view), ARG(origin));
}

// --- FamilyInstanceCreationData

using Data = FamilyInstanceCreationData;
// kind_ is what from() switches on; 1 has no case of its own and goes to at. The checks are left
// to at, so a wrong argument shows when the instance is made.
Data::FamilyInstanceCreationData(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                 StructuralType structuralType)
    : kind_(1),
      location_(location),
      symbol_(symbol),
      structuralType_(structuralType) {}
Data::FamilyInstanceCreationData(const Ref<DB::Curve>& curve, const Ref<DB::FamilySymbol>& symbol,
                                 const Ref<DB::Level>& level, StructuralType structuralType)
    : kind_(2),
      symbol_(symbol),
      curve_(curve),
      level_(level),
      structuralType_(structuralType) {}
// Kind 3 differs from kind 1 by its level; both take the default branch in from().
Data::FamilyInstanceCreationData(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                 const Ref<DB::Level>& level, StructuralType structuralType)
    : kind_(3),
      location_(location),
      symbol_(symbol),
      level_(level),
      structuralType_(structuralType) {}
// Delegates with a null level, so the data is of kind 5, the same as with a level.
Data::FamilyInstanceCreationData(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                 const Ref<DB::Element>& host, StructuralType structuralType)
    : Data(location, symbol, host, nullptr, structuralType) {}
Data::FamilyInstanceCreationData(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                 const Ref<DB::Element>& host, const Ref<DB::Level>& level,
                                 StructuralType structuralType)
    : kind_(5),
      location_(location),
      symbol_(symbol),
      level_(level),
      host_(host),
      structuralType_(structuralType) {}
// The direction is not tested here; at takes a null one as not given.
Data::FamilyInstanceCreationData(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                 const DB::XYZ& referenceDirection, const Ref<DB::Element>& host,
                                 StructuralType structuralType)
    : kind_(6),
      location_(location),
      referenceDirection_(referenceDirection),
      symbol_(symbol),
      host_(host),
      structuralType_(structuralType) {}
Data::FamilyInstanceCreationData(const Ref<DB::Face>& face, const DB::XYZ& location, const DB::XYZ& referenceDirection,
                                 const Ref<DB::FamilySymbol>& symbol)
    : kind_(7),
      location_(location),
      referenceDirection_(referenceDirection),
      symbol_(symbol),
      face_(face) {
  // Unlike the point and curve kinds, the two face kinds are checked at once. The members are
  // filled before the body runs, but an exception that leaves it means no object comes into being.
  call([&] {
    required(face, "face");
    required(location, "location");
    required(referenceDirection, "direction");
    required(symbol, "symbol");
    // Called for its exception alone; from() asks for the reference again when the instance is
    // made.
    referenceOf(face);
  });
}
// The line goes into curve_, the field that kind 2 uses for its curve, and from() casts it back to
// a DB::Line.
Data::FamilyInstanceCreationData(const Ref<DB::Face>& face, const Ref<DB::Line>& position,
                                 const Ref<DB::FamilySymbol>& symbol)
    : kind_(8),
      symbol_(symbol),
      curve_(position),
      face_(face) {
  call([&] {
    required(face, "face");
    required(position, "position");
    required(symbol, "symbol");
    referenceOf(face);
  });
}
void Data::set_RotateAngle(double value) {
  call([&] {
    // NaN and both infinities are refused and the earlier angle stays. A finite value is kept as
    // given and takes effect only if an axis is set, as turn tests.
    if (!std::isfinite(value)) throw ArgumentException("Value is not a finite number.", "value");
    rotateAngle_ = value;
  });
}

}  // namespace Vantrel::Tarsil::Creation
