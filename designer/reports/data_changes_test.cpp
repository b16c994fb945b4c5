// Two users who change the same data, here in a text file.
#include "designer/reports/data_changes.h"

#include "designer/reports/test_reports.h"

namespace designer {
namespace {

using Answer = Questions::Answer;

class SharedData : public TestReports {
  protected:
    void SetUp() override {
        ASSERT_TRUE(document->openForm("samples/forms/labels.oxf")) << told();
        ASSERT_TRUE(document->setMode(Mode::kReportPrinting)) << told();
        ReportSettings report;
        report.source = DataSource::kTextFile;
        report.text = {TextFileSource::kComma, at("data.csv")};
        for (ReportSession* user : {&session, &colleague}) user->setSettings(report);
    }
    void readBoth(const QByteArray& content) {
        write("data.csv", content);
        for (ReportSession* user : {&session, &colleague})
            ASSERT_TRUE(user->readData(progress)) << told();
        questions.asked.clear();
    }
    // What the user saves after the colleague has saved.
    QByteArray saved() {
        EXPECT_TRUE(colleague.saveTextFile(at("data.csv"))) << told();
        EXPECT_TRUE(session.saveTextFile(at("data.csv"))) << told();
        return contentOf(at("data.csv"));
    }

    ReportSession colleague{*document};
};

TEST_F(SharedData, KeepsWhatBothHaveChanged) {
    // Each line as its program wrote it; the last value belongs to no field.
    const QByteArray lines =
        "1,\"Ito\",x,,,\xC9,rest\r\n2,Abe,y\r\n3,\",\"\",\",z\r\n4,Abe,y\r\n5,\"\",w\r\n";
    readBoth(lines);
    colleague.data().removeRow(1);
    colleague.data().setText(1, 1, "Kato");
    colleague.data().addRow();
    colleague.data().setText(4, 0, "6");
    session.data().setText(0, 2, "a\nb");
    session.data().setText(3, 1, "Oda");
    session.data().setText(4, 4, "new");
    session.data().addRow();
    session.data().setText(5, 0, "7");
    const QByteArray rest = QByteArray(session.data().columnCount() - 1, ',') + "\r\n";
    EXPECT_EQ(saved(),
              "1,\"Ito\",\"a\nb\",,,\xC9,rest\r\n3,Kato,z\r\n4,Oda,y\r\n5,\"\",w,,new\r\n6" + rest +
                  "7" + rest);
    EXPECT_EQ(questions.asked, QStringList());
    EXPECT_EQ(session.data().text(2, 1), "Kato");

    // Nothing more was changed.
    const QByteArray before = contentOf(at("data.csv"));
    EXPECT_EQ(saved(), before);
}

TEST_F(SharedData, AsksWhereBothHaveChangedTheSame) {
    for (const auto& [answer, now] : {std::pair{Answer::kYes, "1,theirs\r\n3,theirs\r\n"},
                                      {Answer::kNo, "1,mine\r\n2,mine,,,,\r\n"}}) {
        readBoth("1,a\r\n2,b\r\n3,c\r\n");
        colleague.data().setText(0, 1, "theirs");
        colleague.data().setText(2, 1, "theirs");
        colleague.data().removeRow(1);
        session.data().setText(0, 1, "mine");
        session.data().setText(1, 1, "mine");
        session.data().removeRow(2);
        questions.answers = {answer};
        EXPECT_EQ(saved(), now);
        EXPECT_EQ(questions.asked.size(), 1);
        EXPECT_TRUE(questions.asked.value(0).contains("「theirs」")) << told();
    }
    readBoth("1,a\r\n");
    colleague.data().setText(0, 1, "theirs");
    session.data().setText(0, 1, "mine");
    questions.answers = {Answer::kCancel};
    EXPECT_EQ(saved(), "1,theirs\r\n");
    EXPECT_EQ(session.data().text(0, 1), "mine");
}

}  // namespace
}  // namespace designer
