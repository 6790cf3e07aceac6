/*
 * Writes what a 3D view shows to an FBX file. Bodies are collected by element and, within it, by
 * colour; each such group that has triangles becomes a mesh under the node of its element, and
 * elements share one material per colour. The scene owns the arrays built here, and the exporter
 * turns it into bytes in memory while the classic locale holds. The file is written last, so an
 * empty view or a failed export ends before that.
 */
#include "engine/exchange/exportFbx.h"
#include <assimp/scene.h>
#include <assimp/Exporter.hpp>
#include <clocale>
#include <fstream>
#include <locale>
#include <map>
#include "engine/document/ADocument.h"
#include "engine/document/names.h"
#include "engine/drawing/Scene.h"
#include "engine/views/takeScene.h"
#include "runtime/files/replaceFile.h"

namespace Vantrel::Engine {

using Meshes = std::map<std::uint32_t, geo::Mesh>;  // by their colours, and how much shines through

static void addTo(Meshes& meshes, const Scene& scene, const Scene::Body& body) {
  for (int face = 0; face < body.faces(); ++face) {
    geo::Mesh& to = meshes[scene.finishOf(body, face).color];
    const geo::Mesh from = body.mesh(face);
    // Triangles count the points of their own face from 0, so they move on by what the mesh
    // already holds: after 4 points, (0, 1, 2) becomes (4, 5, 6).
    const int first = int(to.points.size());
    for (const geo::Vec p : from.points) to.points.push_back(body.placed.point(p));
    for (const auto& [a, b, c] : from.triangles) {
      // A placement that mirrors turns triangles inside out; swapping two corners turns them back.
      if (body.placed.mirrors()) to.triangles.push_back({first + a, first + c, first + b});
      else to.triangles.push_back({first + a, first + b, first + c});
    }
  }
}

// --- as the library has it: plain arrays, which the scene deletes

template<class T, class Items> static void fill(T*& array, unsigned& count, const Items& items) {
  // Has to be new[], because the destructors of the library free these arrays with delete[].
  array = new T[items.size()];
  count = unsigned(items.size());
  std::copy(items.begin(), items.end(), array);
}

static aiMaterial* materialOf(std::uint32_t color) {
  // The lowest byte is red, then come green and blue; the highest tells how much shines through.
  // 0x800000FF is red with an opacity of 1 - 128 / 255, about 0.5, and is named "#FF0000 50 %".
  const aiColor3D diffuse(float(color & 255) / 255, float(color >> 8 & 255) / 255, float(color >> 16 & 255) / 255);
  const float opacity = 1 - float(color >> 24) / 255;
  char name[32];
  const int end = std::snprintf(name, sizeof name, "#%02X%02X%02X", color & 255, color >> 8 & 255, color >> 16 & 255);
  if (opacity < 1) std::snprintf(name + end, sizeof name - std::size_t(end), " %d %%", int(100 * opacity + 0.5F));
  const aiString text(name);
  auto* material = new aiMaterial;
  material->AddProperty(&text, AI_MATKEY_NAME);
  material->AddProperty(&diffuse, 1, AI_MATKEY_COLOR_DIFFUSE);
  material->AddProperty(&opacity, 1, AI_MATKEY_OPACITY);
  return material;
}

static aiMesh* meshOf(const geo::Mesh& from, unsigned material) {
  constexpr double kCentimetres = 30.48;  // in a foot
  auto* mesh = new aiMesh;
  mesh->mPrimitiveTypes = aiPrimitiveType_TRIANGLE;
  mesh->mMaterialIndex = material;
  // Turns z up into y up: (x, y, z) becomes (x, z, -y). This is a rotation, so triangles keep
  // their order. The point (1, 2, 3) comes to (30.48, 91.44, -60.96).
  std::vector<aiVector3D> points;
  for (const geo::Vec p : from.points)
    points.emplace_back(float(p.x * kCentimetres), float(p.z * kCentimetres), float(-p.y * kCentimetres));
  fill(mesh->mVertices, mesh->mNumVertices, points);
  mesh->mFaces = new aiFace[from.triangles.size()];
  mesh->mNumFaces = unsigned(from.triangles.size());
  for (unsigned i = 0; i < mesh->mNumFaces; ++i)
    fill(mesh->mFaces[i].mIndices, mesh->mFaces[i].mNumIndices, from.triangles[i]);
  return mesh;
}

// The library writes numbers as the program's language has them, and the format knows no commas. There are two: C's own
// does not come back with the other where that has no name.
class ClassicLocale {
  // Stands before before_ and so is read first, as making the classic locale global changes C's
  // too. It is a copy, since later calls may overwrite the text.
  const std::string c_ = std::setlocale(LC_ALL, nullptr);
  const std::locale before_ = std::locale::global(std::locale::classic());
public:
  ClassicLocale() = default;
  ClassicLocale(const ClassicLocale&) = delete;
  ~ClassicLocale() {
    // Comes first, because a C++ locale with a name sets C's as well and would otherwise replace
    // what the next line restores.
    std::locale::global(before_);
    std::setlocale(LC_ALL, c_.c_str());
  }
};

void exportFbx(const DBView3d& view, const std::string& path) {
  const Scene shown = takeScene(view);
  std::map<ElementId, Meshes> elements;
  for (const Scene::Body& body : shown.bodies)
    if (!body.goes) addTo(elements[body.element], shown, body);

  std::map<std::uint32_t, unsigned> numbers;
  std::vector<aiMaterial*> materials;
  std::vector<aiMesh*> meshes;
  aiScene scene;
  scene.mRootNode = new aiNode("Model");
  for (const auto& [id, byColor] : elements) {
    std::vector<unsigned> own;
    for (const auto& [color, mesh] : byColor) {
      // A face without triangles still leaves an entry under its colour.
      if (mesh.triangles.empty()) continue;
      // A new colour gets the next free index, and its material is added right after, so that
      // number and position agree.
      const auto [number, isNew] = numbers.try_emplace(color, unsigned(materials.size()));
      if (isNew) materials.push_back(materialOf(color));
      own.push_back(unsigned(meshes.size()));
      meshes.push_back(meshOf(mesh, number->second));
    }
    const Element* e = view.document().find(id);
    auto* node = new aiNode((e ? getElementName(*e) : "") + " " + std::to_string(id.get_IntegerValue()));
    fill(node->mMeshes, node->mNumMeshes, own);
    scene.mRootNode->addChildren(1, &node);
  }
  fill(scene.mMaterials, scene.mNumMaterials, materials);
  fill(scene.mMeshes, scene.mNumMeshes, meshes);
  if (meshes.empty()) throw InvalidOperationException("The view " + view.name + " shows nothing that has a shape.");
  Assimp::Exporter exporter;
  // The bytes belong to the exporter, which therefore has to live until they are written.
  const aiExportDataBlob* bytes = nullptr;
  {
    const ClassicLocale meanwhile;
    bytes = exporter.ExportToBlob(&scene, "fbxa");
  }
  // Throws in every case, so the code after the check can rely on bytes.
  const auto refuse = [&](const std::string& why) {
    throw FileAccessException("The file " + path + " could not be written" + why);
  };
  if (!bytes) refuse(std::string(": ") + exporter.GetErrorString());
  replaceFile(path, [&](const std::string& fresh) {  // the library does not ask whether a disk has taken all
    std::ofstream file(fresh, std::ios::binary);
    file.write(static_cast<const char*>(bytes->data), std::streamsize(bytes->size));
    // Closing writes out what is still buffered, so the state of the stream is asked after it.
    file.close();
    if (!file) refuse(".");
  });
}

}  // namespace Vantrel::Engine
