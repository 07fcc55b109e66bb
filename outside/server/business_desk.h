#pragma once

#include <QByteArray>
#include <QMap>
#include <QString>

/// A business message as the server has read it; what could not be read has no id.
struct business_request
{
    QString id {};
    QString disk {}, taxpayer {};
    QMap<QString, QString> items {};
    QByteArray invoices {}; ///< of a report

    static business_request read(QByteArray gbk);
};

/// Has the tax office do what is asked, and words its reply in GBK; with the name of a fault it words it wrongly.
QByteArray business_answer(const business_request &asked, const QString &fault);
