#include "engine/ifcexchange/ExporterIFC.h"
#include "engine/views/ViewKinds.h"
#include "interface/DB/IFC/ExporterIFC.h"
#include "interface/DB/views/View.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::IFC;
using namespace Vantrel::Tarsil::Exceptions;

struct Exporter : IExporterIFC {
  Ref<Document> document;
  Ref<ExporterIFC> kept;
  Ref<View> seen, filter;
  std::string complaint;
  void ExportIFC(const Ref<Document>& d, const Ref<ExporterIFC>& exporter, const Ref<View>& view,
                 const Ref<View>& filterView) override {
    document = d, kept = exporter, seen = view, filter = filterView;
    EXPECT_EQ(exporter->get_LinearScale(), 304.8);
    ExporterIFCRegistry::RegisterIFCExporter(New<Exporter>());  // the bridge that calls this one is not needed any more
    if (!complaint.empty()) throw std::runtime_error(complaint);
  }
};

struct Exports : TestModel {
  const Ref<Exporter> exporter = New<Exporter>();
  void run() {
    eng::ExporterIFC context;
    context.linearScale = 304.8;
    eng::ExporterIFCRegistry::get().exportIFC(document->native(), context, document->native().only<eng::DBView3d>(),
                                              nullptr);
  }
};

TEST_F(Exports, AreDoneByTheRegisteredExporter) {
  EXPECT_FALSE(ExporterIFCRegistry::IsIFCExporterRegistered());
  EXPECT_THROW(run(), InvalidOperationException);
  EXPECT_EQ(thrownBy<ArgumentNullException>([] { ExporterIFCRegistry::RegisterIFCExporter(nullptr); }).get_ParamName(),
            "exporter");
  EXPECT_FALSE(ExporterIFCRegistry::IsIFCExporterRegistered());

  ExporterIFCRegistry::RegisterIFCExporter(exporter);
  EXPECT_TRUE(ExporterIFCRegistry::IsIFCExporterRegistered());
  run();
  EXPECT_EQ(exporter->document, document);
  EXPECT_TRUE(exporter->seen && !exporter->filter);
  EXPECT_THROW(exporter->kept->get_LinearScale(), InvalidObjectException) << "the export is over";
}

TEST_F(Exports, HearWhatTheExporterComplainsOf) {
  exporter->complaint = "The disk is full.";
  ExporterIFCRegistry::RegisterIFCExporter(exporter);
  EXPECT_EQ(thrownBy<ExternalApplicationException>([&] { run(); }).get_Message(), "The disk is full.");
}
