// IFC2X3 models in STEP files:
//
//   IfcReadFile file("house.ifc");
//   if (!file.Read()) …                                   // what was wrong has been reported
//   for (IfcInstance* i = file.GetFirstInstance(); i; i = i->GetNext()) …
//   file.WriteFileData("copy.ifc", IfcLevel21, file.GetFileName(), file.GetFileDescription(), false, true);
//
// Messages go to the current sink (IfcSetCurrentSink) and are printed unless IfcSetMsgCallback says otherwise.
#pragma once
#include <cstdint>
#include <cstdio>
#include <memory>
#include <string>
#include "ifc/create.h"
#include "ifc/header.h"
#include "ifc/messages/messages.h"
#include "ifc/schema/descriptors.h"
#include "ifc/schema/partlayout.h"
#include "ifc/step/level.h"

namespace ifc {
class Reader;
class Replacement;
}  // namespace ifc

// The file on disk. A program derives from a file class to read from elsewhere, to show progress or to cancel.
class IfcFileIO {
  std::FILE* stream_ = nullptr;
  std::string ahead_;  // what was read from it, and not yet asked for
  std::string path_;
  std::unique_ptr<ifc::Replacement> replacement_;  // of a file that is written
  bool discarded_ = false, cancelled_ = false;
  int error_ = 0;  // of the system: the first since the file was opened
  std::uint32_t conformanceClass_ = IfcOtherLevel;

  bool noted(bool done);  // answers what was done
public:
  IfcFileIO();
  IfcFileIO(const IfcFileIO&) = delete;
  IfcFileIO& operator=(const IfcFileIO&) = delete;
  virtual ~IfcFileIO();

  // What is written takes the place of the old file when it was closed without an error; until then that stays as it
  // is.
  virtual bool Open(const char* path, std::uint32_t write);
  virtual bool Close();
  virtual std::uint64_t Read(void* buffer, std::int32_t bytes);  // as many as there are; 0 at the end
  virtual void PutString(const char*);
  virtual void PutChar(char);
  virtual bool HasStreamError();  // also yes when there is no file: who writes elsewhere overrides this, too
  virtual std::uint64_t GetSize();

  // In phase 0, reading: bytes done, at every line end. In 1, writing, and 2, checking: instances. What a program
  // throws there comes through, and ends the operation like a cancelled one. When memory runs out while a file is read,
  // nothing of it stays.
  virtual void Progress(std::uint32_t done, std::uint32_t total, std::uint32_t phase);
  virtual bool QueryCancel();  // true once: the operation ends at the next record

  bool HasError();  // whether it was cancelled: asks until the answer is yes
  const char* GetPath() const { return path_.c_str(); }
  void SetPath(const char* path) { path_ = path ? path : ""; }

  // An IfcConfClass. Reading takes it from the header.
  std::uint32_t GetConfClass() const { return conformanceClass_; }
  void SetConfClass(std::uint32_t conformanceClass) { conformanceClass_ = conformanceClass; }

  const IfcHeaderFileName& GetFileName() const { return fileName_; }
  const IfcHeaderFileDescription& GetFileDescription() const { return fileDescription_; }
  const IfcList<IfcString>& GetFileSchema() const { return fileSchema_.GetSchemaIdentifiers(); }
  void SetHeaderRecords(const IfcHeaderFileName&, const IfcHeaderFileDescription&, const IfcHeaderFileSchema&);
  void SetDescriptionAndSchema(const IfcHeaderFileDescription&, const IfcList<IfcString>& schema);
  void PrepareWrite(std::uint32_t conformanceClass, const IfcHeaderFileName&, const IfcHeaderFileDescription&);
  bool CheckHeader();  // reports what is unset or too long

protected:
  void Release();                        // closes the file and forgets that it was cancelled
  void Discard() { discarded_ = true; }  // what is being written, when it is closed: the old file stays
  bool IsCancelled() const { return cancelled_; }
  std::string DescribeError() const;  // of the system: ": No space left on device"; empty when there was none

  IfcHeaderFileName fileName_;
  IfcHeaderFileDescription fileDescription_;
  IfcHeaderFileSchema fileSchema_;
};

// A model with the file that it is read from and written to. It owns its instances.
//
// Each thread can have models of its own, and a sink for their messages (messages.h). Several can read one at a time
// that came from a file and has no limits. They leave out what the Derive functions below make anew for every answer.
//
// A model can be larger than the memory that it may take: with two limits, in bytes, the values that were used longest
// ago lie in a scratch file whenever those in memory exceed the upper limit, until no more than the lower one are left.
// The limits are at least 100000 and 200000 more than that; with one of 0, or the lower above the upper, there are
// none. The scratch file is made anew and removed at the end; only one that a killed program left may be there. Null: a
// file without a name.
class IfcFile : public IfcFileIO, public IfcInstanceFactory {
  bool readData(const char* path, bool headerOnly);
  bool writeData(bool spaced);
  void giveUp();
  bool checkAll(const ifc::Reader* justRead);
  bool wasAborted() const;  // and reports it
  bool isComplete() const;  // or reports that it is not

  std::string otherSchema_;         // of the file that was read, when it is not IFC2X3
  std::string* special_ = nullptr;  // the form of the character that WriteSpecialChar is asked for
public:
  IfcFile() : IfcFile(nullptr, 0, 0) {}
  IfcFile(const char* scratch, std::uint64_t lowerLimit, std::uint64_t upperLimit)
      : IfcInstanceFactory(scratch, lowerLimit, upperLimit) {}
  explicit IfcFile(const char* path) = delete;  // a file to read: IfcReadFile has it, and ReadFileData takes it

  // Replaces what is there, and checks it. False when the file cannot be read to its end or the model holds what the
  // schema does not allow; its sound records are there all the same. Records that make no instance, because their
  // entity is unknown, are errors among the messages and nothing more.
  bool ReadFileData(const char* path, bool headerOnly = false);

  // Conformance class 0 writes level "2;1"; any other "2;2", where an instance names all its entities. False, the old
  // file is untouched, and a message says why, when it cannot be written or was cancelled, and when the model was read
  // from a file of another schema, of which it holds but a part. To validate is to check the model once the new file is
  // in its place: that stays, and the answer is false when something is wrong or the check was cancelled.
  bool WriteFileData(const char* path, std::uint32_t conformanceClass, const IfcHeaderFileName&,
                     const IfcHeaderFileDescription&, bool spaced = false, bool validate = false);

  bool CheckSchemaName() const;                             // "IFC2X3" comes first
  bool IsWritable() const { return otherSchema_.empty(); }  // not when it was read from a file of another schema

  void DeleteAllInstances() {
    IfcInstanceFactory::DeleteAllInstances();
    otherSchema_.clear();
  }
  void Reset() { DeleteAllInstances(); }

  // Reports what the schema does not allow in any instance, the last one of the file first, and in the header. Reading
  // ends with it, and so does writing when asked to validate.
  bool CheckAllInstances();

  // The attributes that a subtype computes, as their getters give them. False, and the value is as it was, for an
  // instance that is no such subtype. The dimensions of a unit, and a north where none was given, are made anew for
  // every answer: new instances of this file, which are written once another one refers to them.
  static bool DeriveEdgeStart(IfcInstance*, IfcVertex_Hnd* value);
  static bool DeriveEdgeEnd(IfcInstance*, IfcVertex_Hnd* value);
  static bool DeriveCoordinateSpaceDimension(IfcInstance*, IfcDimensionCount* value);
  static bool DerivePrecision(IfcInstance*, IfcReal* value);
  static bool DeriveWorldCoordinateSystem(IfcInstance*, IfcAxis2Placement* value);
  static bool DeriveTrueNorth(IfcInstance*, IfcDirection_Hnd* value);
  static bool DeriveDimensions(IfcInstance*, IfcDimensionalExponents_Hnd* value);

  // How texts hold what STEP writes as \S\c, with the alphabet from 1 to 9 that \P?\ chose, \X2\hhhh\X0\ and
  // \X4\hhhhhhhh\X0\. False: a blank stands for it, with a message. Here they keep every character, as UTF-8.
  virtual bool PutIso8859Char(std::string& text, char c, int alphabet);
  virtual bool PutIso10646Char2(std::string& text, char32_t c);
  virtual bool PutIso10646Char4(std::string& text, char32_t c);

  // Asked how to write a character outside ASCII. False, as here: as its hexadecimal code, with a message. A program
  // that wants another form writes it by one of the functions below, or as it is, and answers true.
  virtual bool WriteSpecialChar(char32_t c);
  void WriteIso8859Char(char c, int alphabet = 0);  // \S\c, behind \P?\ unless the alphabet is 0
  void WriteX2Char(char32_t c);                     // \X2\hhhh\X0\, for this one alone
  void WriteX4Char(char32_t c);                     // \X4\hhhhhhhh\X0\, likewise
  void PutString(const char*) override;
  void PutChar(char) override;

  // The entity of a keyword in capitals. Null, and reported for that instance, when there is none.
  const IfcEntity* FindEntity(const char* keyword, std::uint32_t instance) const;
};

class IfcReadFile : public IfcFile {
  std::string source_;
public:
  explicit IfcReadFile(const char* path, const char* scratch = nullptr, std::uint64_t lowerLimit = 0,
                       std::uint64_t upperLimit = 0)
      : IfcFile(scratch, lowerLimit, upperLimit),
        source_(path ? path : "") {}
  using IfcFile::Read;
  bool Read() { return ReadFileData(source_.c_str()); }
};

class IfcWriteFile : public IfcFile {
  std::string target_;
  std::uint32_t conformanceClass_;
  IfcHeaderFileName ownFileName_;
  IfcHeaderFileDescription ownFileDescription_;
  bool spaced_;
public:
  IfcWriteFile(const char* path, std::uint32_t conformanceClass, const IfcHeaderFileName& fileName,
               const IfcHeaderFileDescription& fileDescription, bool spaced = false)
      : target_(path ? path : ""),
        conformanceClass_(conformanceClass),
        ownFileName_(fileName),
        ownFileDescription_(fileDescription),
        spaced_(spaced) {}
  bool Write(bool validate = false) {
    return WriteFileData(target_.c_str(), conformanceClass_, ownFileName_, ownFileDescription_, spaced_, validate);
  }
};

// Whether texts are written with the escapes that STEP asks for. Answers how it was; on at the start.
bool IfcSetStringEscaping(bool);
bool IfcGetStringEscaping();
