// What can be done where a part of the building has alternatives.
#include "engine/options/DesignOption.h"
#include "interface/DB/options/DesignOption.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

static void addOptions(Doer& d) {  // a wall in each, in another direction
  eng::ADocument& model = d.document->native();
  const XYZ at = d.plot();
  const auto set = model.add<eng::DesignOptionSet>();
  set->name = d.newName();
  for (const XYZ& to : {at + XYZ(9, 0, 0), at + XYZ(0, 9, 0)}) {
    // Activating the new option before the wall is drawn is what puts the wall into it. In the
    // other order the first wall would go to whatever was active before.
    eng::DesignOption::activate(model, eng::DesignOption::create(model, set->id(), d.newName()));
    d.create()->NewWall(Line::get_Bound(at, to), d.one<Level>(), false);
  }
  // The empty id goes back to the main model, so that what follows does not start inside the
  // second option.
  eng::DesignOption::activate(model, {});
}

static const Deed toOptions[] = {
    {"another option is edited",
     [](Doer& d) {
       const ElementId to = d.perhaps() ? ElementId() : d.one<DesignOption>()->get_Id();
       eng::DesignOption::activate(d.document->native(), to);
     }},
    {"an option becomes the primary one",
     [](Doer& d) {
       // The set holds the id of its primary option, so the edit is made to the set and not to the
       // option, and the new id takes the place of the former one.
       eng::ADocument& model = d.document->native();
       const auto option = d.one<DesignOption>();
       const auto& set = model.at<eng::DesignOptionSet>(
           static_cast<const eng::DesignOption&>(option->native()).optionSetId);
       model.edit(set)->primaryOptionId = option->get_Id();
     }},
};
static const Subject options("Options", addOptions, toOptions);
