// Settings of the engine that have no property: hosts name them by number or name, and Start hands
// them to the job. What belongs to one document is forgotten when it ends.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <vector>

#include <QString>

#include "engine/job/settings.h"

namespace ox::controls {

class EngineSettings {
  public:
    // By the number of the engine's setting. False for an unknown one or a bad value, which changes
    // nothing.
    bool set(std::int32_t setting, const QString& text);
    // "name:value" of a PDF. The setting that the name stands for, 0 for none.
    static std::int32_t pdfSetting(const QString& option, QString& value);

    void setKey(std::int32_t index, const QString& text) { keys_[std::size_t(index - 1)] = text; }
    bool addFont(const QString& face);  // false when the list is full

    // The part of a PDF or report: kOk, or the result for the face that was refused.
    std::int32_t handOverFonts(std::int32_t job, QString& refused) const;
    void handOverPdf(std::int32_t job) const;
    void handOverNumber(std::int32_t job, std::int32_t setting) const;
    void handOverText(std::int32_t job, std::int32_t setting) const;
    void handOverKeys(std::int32_t job) const;
    void handOverEras(std::int32_t job) const;

    void endDocument();
    void forgetFonts() { fonts_.clear(); }

  private:
    std::map<std::int32_t, QString> texts_;
    std::map<std::int32_t, std::int32_t> numbers_{
        {SetLongKey::kQrCorrection, 0}, {SetLongKey::kMicroQrCorrection, 0}};  // always go over
    std::vector<QString> eras_;
    std::array<QString, 5> keys_;
    std::vector<QString> fonts_;
};

}  // namespace ox::controls
