// Effects that come on every page of a job just so. What an object's effect looks like is worked
// out once, and what it makes of the page as often as the page under it is another one.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/paint/effect_cache.h"
#include "engine/paint/effect_pictures.h"
#include "engine/pdf/pdf_picture.h"

namespace ox {

struct OutputContext;

// The page before and after an effect was laid over it.
struct LaidEffect {
    platform::RECT part{};  // device pixels
    Raster before;
    Raster after;
    Mask changed;  // of a PDF
};

struct RepeatedEffect {
    PlacedPictures made;
    std::vector<LaidEffect> laid{};  // for each picture, once it was needed a second time
    int misses = 0;                  // how often the page under one was another
};

// The picture that stands for effects on a PDF page, and what it was made of.
struct PdfEffect {
    std::vector<EffectChange> changes;
    Raster page;
    Raster picture;
    std::vector<std::uint8_t> opaque;
    PdfPictureMemo memo;
};

class RepeatedEffects {
  public:
    // All that the current object's effect depends on. Empty when that is not the form alone.
    static std::string keyOf(const OutputContext&, EffectKind, std::int32_t part);

    std::shared_ptr<RepeatedEffect> find(const std::string& key) const;
    void add(const std::string& key, const PlacedPictures&);
    void keepLaid(RepeatedEffect&, std::size_t picture, LaidEffect laid);

    // Effects of objects that look alike (EffectObject::look), with the corner of the one that they
    // were made of.
    static std::string keyOfLook(const OutputContext&, EffectKind, const std::string& look);
    const KeptEffect* findLook(const std::string& key) const;
    void addLook(const std::string& key, KeptEffect effect);

    std::shared_ptr<PdfEffect> findInPdf(const platform::RECT& place) const;
    void addToPdf(const platform::RECT& place, std::shared_ptr<PdfEffect> effect);

  private:
    void makeRoom(std::size_t bytes);
    void makeRoom(std::size_t keyBytes, const EffectPictures& pictures);

    std::unordered_map<std::string, std::shared_ptr<RepeatedEffect>> effects_;
    std::unordered_map<std::string, KeptEffect> looks_;
    std::unordered_map<std::string, std::shared_ptr<PdfEffect>> inPdf_;
    std::unordered_set<const EffectPictures*> counted_;  // an effect shares those of its look
    std::size_t bytes_ = 0;
};

}  // namespace ox
