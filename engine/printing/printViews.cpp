/*
 * Prints the views of a job into a file for each, into one common PDF, or into a temporary PDF
 * that goes to the spooler. For each view, take asks the handlers and returns a function that
 * draws the page; finish gets the result as a future, has it written and reports it. A failure in
 * finish is told in the journal and does not stop the others. printDocument wraps the same work in
 * the events of the whole document.
 */
#include "engine/printing/printViews.h"
#include <strings.h>
#include <algorithm>
#include <filesystem>
#include "engine/application/TarsilApplication.h"
#include "engine/paper/paint.h"
#include "engine/printing/layOut.h"
#include "engine/views/DBView.h"
#include "engine/views/drawPages.h"
#include "engine/views/Page.h"
#include "engine/views/Sheet.h"
#include "runtime/files/fileName.h"

namespace Vantrel::Engine {

namespace fs = std::filesystem;

// --- where it goes

// The file of the whole job. Refuses one that cannot be written.
static fs::path fileOf(const ADocument& document, const PrintChoices& choices) {
  fs::path path = choices.fileName;
  if (path.empty()) path = fs::path(document.getPathName()).replace_extension();
  if (path.empty()) throw InvalidOperationException("The document has no file yet: name the one to print into.");
  // The ending is added, not exchanged, so "floor 1.2" becomes "floor 1.2.pdf" and keeps its ".2".
  // Case does not count: "A.PDF" stays as it is.
  if (strcasecmp(path.extension().c_str(), ".pdf") != 0) path += ".pdf";
  // A bare name such as "a.pdf" has an empty parent path, which is no folder; only the absolute
  // path has one to check.
  if (!fs::is_directory(fs::absolute(path).parent_path()))
    throw InvalidOperationException("There is no folder for the file " + path.string() + ".");
  return path;
}

struct PrintTarget {
  fs::path file;  // empty: a printer
  bool together;  // all views in one file, or on one printer; else each has its own file
};
static PrintTarget targetOf(const ADocument& document, const PrintChoices& choices) {
  // Unlike deviceOf, this does not fall back to "PDF": a job for a printer that is gone is
  // refused.
  const PrintDevice* device = PrintService::of(document).findDevice(choices.printerName);
  if (!device) throw InvalidOperationException("There is no printer " + choices.printerName + ".");
  if (!device->isVirtual() && !choices.toFile) return {{}, true};
  // The choice to combine counts only for virtual printers. What a real printer would get goes
  // into one file.
  return {fileOf(document, choices), !device->isVirtual() || choices.combined};
}

class TemporaryFolder {
  std::string path_ = fs::temp_directory_path() / "tarsil-print-XXXXXX";
public:
  TemporaryFolder() {
    // mkdtemp writes the final name over the X's in path_ itself, so file() gives paths in the new
    // folder.
    if (!::mkdtemp(path_.data())) throw IOException("There is no room for the drawings of a printer.");
  }
  // A copy would remove the same folder a second time, perhaps while the other still uses it.
  TemporaryFolder(const TemporaryFolder&) = delete;
  ~TemporaryFolder() {
    // With an error code remove_all reports failure without a filesystem exception, which must not
    // leave a destructor.
    std::error_code none;
    fs::remove_all(path_, none);
  }
  std::string file(const char* name) const { return path_ + "/" + name; }
};

using AddPages = FunctionRef<void(PdfPages&)>;

static void sendToPrinter(const ADocument& document, const PrintJob& job, AddPages addPages) {
  // The folder and the drawings in it vanish when this function ends, so it has to live until send
  // has returned.
  const TemporaryFolder folder;
  const std::string file = folder.file("drawings.pdf");
  if (!writePages(file, addPages)) return;
  PrintService::of(document).spooler.send(file, job.choices.printerName, document.getFileName(),
                                          job.parameters.paperSize, job.parameters.paperSource, job.choices.copies,
                                          job.choices.collate);
}

// --- the job

PrintOutcome printViews(ADocument& document, const PrintJob& job) {
  TarsilApplication& application = TarsilApplication::of(document);
  // This stands outside succeeds on purpose: what it throws reaches the caller before the event of
  // any view.
  const PrintTarget target = targetOf(document, job.choices);

  // What fails is told in the journal, and the others go on.
  const auto succeeds = [&](auto operation) {
    try {
      // An operation can fail by its return value too; then nothing is added to the journal here.
      return operation() == Err::None;
    } catch (const std::exception&) {
      application.writeJournal("Printing failed: " + describeException());
      return false;
    }
  };
  kvx::set<std::string> names;  // of files that have views of their own
  const auto ownFileOf = [&](const DBView& view) {
    const auto isFree = [&](const std::string& name) { return names.find(name) == names.end(); };
    const auto* sheet = cast<DBViewDrafting>(&view);
    // Two views can lead to the same name, so names already used in this job are avoided.
    const std::string name = toFreeFileName(toFileName(sheet ? sheet->number + " - " + sheet->name : view.getName()),
                                            isFree);
    names.insert(name);
    // For a target "house.pdf" and a sheet A1 called Plan this gives "house - A1 - Plan.pdf" in
    // the same folder.
    return target.file.parent_path() / (target.file.stem().string() + " - " + name + ".pdf");
  };

  const auto write = [&](const fs::path& file, AddPages addPages) {
    // This must be asked before writing, since afterwards the file is there in any case.
    const bool isThere = fs::exists(file);
    if (writePages(file, addPages) && isThere)
      application.writeJournal("Printing writes over the file " + file.string() + ".");
  };
  const bool arePixels = job.parameters.hiddenLineViews == HiddenLineViewsType::RasterProcessing;
  const double dotsPerInch = arePixels ? int(job.parameters.rasterQuality) : 0;

  PrintOutcome outcome{TarsilAPIEventStatus::Succeeded};
  const int total = int(job.viewIds.size());
  std::vector<bool> allowed;
  const auto take = [&](std::size_t index) -> std::function<Drawing()> {
    const ElementId id = job.viewIds[index];
    // The answer is appended but read by index, so take has to be called once for each view, in
    // order from 0.
    allowed.push_back(application.raise<ViewPrintingEventArgs>(&document, id, int(index), total, job.settings));
    // A cancelled view still yields an empty drawing, so that finish runs for it and counts it as
    // failed.
    if (!allowed[index]) return [] { return Drawing(); };
    const DBView& view = document.at<DBView>(id);  // throws when a handler has deleted it, as the next
    const DBView* settings = job.viewTemplateId == ElementId() ? nullptr : &document.at<DBView>(job.viewTemplateId);
    // The function keeps what takePage returned, not the view. The parameters are held by
    // reference, so the job must outlive all drawing.
    return [taken = takePage(view, settings), &parameters = job.parameters] {
      // The drawing is made before it is scaled, so its dots must allow for the zoom: with a
      // quality of 300 and a zoom of 2 it is drawn with 600, which leaves 300 on the paper.
      const double dots = int(parameters.rasterQuality) * zoomOf(taken.size, parameters);
      return layOut(draw(taken, dots), parameters);
    };
  };
  using Print = FunctionRef<void(ElementId id, const Drawing& page)>;
  const auto finish = [&](std::size_t index, std::future<Drawing>& drawn, Print printPage) {
    const ElementId id = job.viewIds[index];
    const auto print = [&] {
      // An exception from drawing comes out of get() here, inside succeeds, and so fails this view
      // alone.
      printPage(id, drawn.get());
      return Err::None;
    };
    const auto report = [&](TarsilAPIEventStatus status) {
      application.report<ViewPrintedEventArgs>(&document, status, id, int(index), total);
    };
    const bool isPrinted = succeeds(
        [&] { return application.perform("Print view " + id.ToString(), allowed[index], print, report); });
    (isPrinted ? outcome.printed : outcome.failed).push_back(id);
  };
  // Who hears of each view hears that one is printed before the next begins.
  const bool isHeard = application.hears(ModelEvent::ViewPrinting, &document) ||
                       application.hears(ModelEvent::ViewPrinted, &document);
  const auto printEach = [&](Print printPage) {  // pages of pixels are large: one at a time
    drawPages(std::size_t(total), isHeard || arePixels ? 1 : pagesAtOnce(), take,
              [&](std::size_t index, std::future<Drawing>& drawn) { finish(index, drawn, printPage); });
  };
  if (!target.together) {
    printEach([&](ElementId id, const Drawing& page) {
      write(ownFileOf(document.at<DBView>(id)), [&](PdfPages& pdf) { pdf.add(page, dotsPerInch); });
    });
  } else {
    bool isOpen = false;
    const auto addAll = [&](PdfPages& pdf) {
      // This shows that the views had their turn, even if the file fails later.
      isOpen = true;
      printEach([&](ElementId, const Drawing& page) { pdf.add(page, dotsPerInch); });
    };
    const bool isWritten = succeeds([&] {
      if (target.file.empty()) sendToPrinter(document, job, addAll);
      else write(target.file, addAll);
      return Err::None;
    });
    // If addAll was never called, take has not run either and allowed is still empty. This pass
    // raises the events and fails each view; running it after addAll would ask the handlers twice
    // and spoil the indices.
    if (!isOpen)  // who listens hears of each view that it is not printed
      printEach([](ElementId, const Drawing&) { throw IOException("There is no file to print into."); });
    // Without the common file or the printer's consent, views already added are of no use, so all
    // of them count as failed.
    if (!isWritten) outcome.failed = job.viewIds, outcome.printed.clear();
  }
  if (!outcome.failed.empty()) outcome.status = TarsilAPIEventStatus::Failed;
  return outcome;
}

PrintOutcome printDocument(ADocument& document, const PrintJob& job) {
  TarsilApplication& application = TarsilApplication::of(document);
  // printViews checks this again, but only after the handlers have heard of the document.
  targetOf(document, job.choices);  // refuses what cannot be, before anybody hears of it
  // This status remains when perform does not run the operation; both lists are then empty.
  PrintOutcome outcome{TarsilAPIEventStatus::Cancelled};
  application.perform(
      "Print " + document.getFileName(),
      application.raise<DocumentPrintingEventArgs>(&document, job.viewIds, job.settings),
      [&] {
        outcome = printViews(document, job);
        return outcome.failed.empty() ? Err::None : Err::Failed;
      },
      [&](TarsilAPIEventStatus status) {
        // The lists are read through the reference when the report is made, so they hold what
        // printViews has put there.
        application.report<DocumentPrintedEventArgs>(&document, status, outcome.printed, outcome.failed);
      });
  return outcome;
}

}  // namespace Vantrel::Engine
