// The pages of a PDF document: what each one draws with, its dictionary, and the tree of them all.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "platform/pdf/pdf_objects.h"
#include "platform/pdf/pdf_resources.h"

namespace ox {

// Fill kinds from here to 11 are hatches.
constexpr int kFirstHatch = 6;

struct PdfPage {
    int object = 0;
    int height = 0;
    int top = 0;  // above the origin
    std::u16string title;
};

class PdfPages {
  public:
    explicit PdfPages(platform::PdfObjects& documentObjects) : objects_(documentObjects) {}

    // Makes the objects that every page refers to.
    void writeSharedResources();

    void start(int width, int height);
    void resize(int width, int top, int height);  // the page that is open
    void setTitle(std::u16string_view title);
    // Readers see the streams of a page as one, with a blank between them.
    void addContent(std::string_view operators);
    // A part of the page that others may have too.
    void addSharedContent(std::string_view operators);
    void useFont(int number) { fonts_.add(number); }
    void useImage(int number) { images_.add(number); }
    void usePattern(int kind);  // a hatch
    void useMultiply();         // a graphics state that darkens what lies below
    void end();

    const std::vector<PdfPage>& all() const { return pages_; }
    std::string tree() const;

  private:
    int writePattern(int kind);

    platform::PdfObjects& objects_;
    std::vector<PdfPage> pages_;
    std::unordered_map<int, int> patternObjects_;  // by kind
    int multiplyObject_ = 0;
    // By length and hash: comparing them must cost next to nothing, and keeping them too.
    std::map<std::pair<std::size_t, std::size_t>, int> sharedContents_;

    // Of the open page.
    bool open_ = false;
    int pageWidth_ = 0;
    std::vector<int> contents_;
    std::vector<int> patternKinds_;
    bool multiplies_ = false;
    platform::UsedObjects fonts_;
    platform::UsedObjects images_;
};

}  // namespace ox
